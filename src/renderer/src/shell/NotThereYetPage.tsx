/*
 * A placeholder for pages that aren't built. `NotThereYetPage` takes the page id from the route
 * and wraps the message in a frame with a button to the projects; `NotThereYet` is the bare
 * message, with whatever action its caller gives.
 */
import { Hourglass } from "lucide-react";
import type { ReactNode } from "react";
import { Button } from "../widgets/Button.tsx";
import { EmptyState } from "../widgets/EmptyState.tsx";
import { PageFrame } from "../widgets/PageFrame.tsx";
import { PAGE_LABEL } from "./pageLabels.ts";
import { go, type PageId, useRoute } from "./router.ts";

export default function NotThereYetPage() {
  const page = useRoute((route) => route.page);
  return (
    <PageFrame>
      <NotThereYet page={page} action={<Button onClick={() => go.projects()}>去作品库</Button>} />
    </PageFrame>
  );
}

/** Also for what is shown inside another page. */
export function NotThereYet({ page, action }: { page: PageId; action?: ReactNode }) {
  return (
    <EmptyState
      icon={<Hourglass size={24} />}
      title={`「${PAGE_LABEL[page]}」还没有做好，会随后续版本到来。`}
      action={action}
    />
  );
}
