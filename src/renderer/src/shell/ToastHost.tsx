import { useUi } from "../stores/ui/ui.ts";
import { ToastList } from "../widgets/ToastList.tsx";

/** Stands once, last in the app's frame. */
export function ToastHost() {
  return <ToastList toasts={useUi((state) => state.toasts)} />;
}
