import { PageLoading } from "../widgets/EmptyState.tsx";
import { PageFrame } from "../widgets/PageFrame.tsx";
import { useLoaded } from "../widgets/useLoaded.ts";
import { PageGuard } from "./PageGuard.tsx";
import { PAGE_PARTS } from "./pageTable.ts";
import { RunQuestionHost } from "./RunQuestionHost.tsx";
import { type PageId, useRoute } from "./router.ts";

/** The page of the current route. Leaving a page discards it with its local state. */
export function PageSwitch() {
  const page = useRoute((route) => route.page);
  return (
    <PageGuard key={page}>
      <PageParts page={page} />
      <RunQuestionHost />
    </PageGuard>
  );
}

function PageParts({ page }: { page: PageId }) {
  const parts = useLoaded(PAGE_PARTS[page]);
  if (!parts) {
    return (
      <PageFrame>
        <PageLoading />
      </PageFrame>
    );
  }
  return parts.map((Part, place) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: a page's parts never change places
    <Part key={place} />
  ));
}
