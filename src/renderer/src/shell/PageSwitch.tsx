import { MonitorX } from "lucide-react";
import { type ComponentType, useEffect, useState } from "react";
import { hasDesktopBridge, NEEDS_APPLICATION } from "../api/bridge.ts";
import { EmptyState, PageLoading } from "../widgets/EmptyState.tsx";
import { PageFrame } from "../widgets/PageFrame.tsx";
import { PageGuard } from "./PageGuard.tsx";
import { loadedPage, loadPage } from "./pageTable.ts";
import { type PageId, useRoute } from "./router.ts";

/** The page of the current route. Leaving a page discards it with its local state. */
export function PageSwitch() {
  const page = useRoute((route) => route.page);
  if (!hasDesktopBridge) {
    return (
      <PageFrame>
        <EmptyState icon={<MonitorX size={24} />} title={NEEDS_APPLICATION} />
      </PageFrame>
    );
  }
  return (
    <PageGuard key={page}>
      <LazyPage page={page} />
    </PageGuard>
  );
}

// Not React's `lazy`: a page that suspends stays hidden for 300 ms, however fast it loads.
function LazyPage({ page }: { page: PageId }) {
  const [parts, setParts] = useState<ComponentType[] | undefined>(() => loadedPage(page));
  const [failure, setFailure] = useState<unknown>();
  useEffect(() => {
    if (!loadedPage(page)) loadPage(page).then(setParts, setFailure);
  }, [page]);

  if (failure) throw failure;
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
