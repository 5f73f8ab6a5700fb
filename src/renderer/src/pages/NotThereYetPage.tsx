/*
 * Tells the visitor that the page the route names isn't ready yet, calling it by its label in
 * PAGE_LABEL.
 */
import { Hourglass } from "lucide-react";
import { EmptyState } from "../components/EmptyState.tsx";
import { PageFrame } from "../components/PageFrame.tsx";
import { PAGE_LABEL } from "../lib/labels.ts";
import { useRoute } from "../lib/router.ts";

export default function NotThereYetPage() {
  const page = useRoute((route) => route.page);
  return (
    <PageFrame>
      <EmptyState
        icon={<Hourglass size={24} />}
        title={`「${PAGE_LABEL[page]}」还没有做好，会随后续版本到来。`}
      />
    </PageFrame>
  );
}
