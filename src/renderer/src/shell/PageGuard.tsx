import { Component, type ReactNode } from "react";
import { FailedState } from "../widgets/EmptyState.tsx";
import { PageFrame } from "../widgets/PageFrame.tsx";

/** Keeps a fault inside its page: the frame around it works on. (Only a class can catch one.) */
export class PageGuard extends Component<{ children: ReactNode }, { failed: boolean }> {
  override state = { failed: false };

  static getDerivedStateFromError() {
    return { failed: true };
  }

  /** React tells only the page's console, which nobody sees. */
  override componentDidCatch(error: Error) {
    reportError(error);
  }

  override render() {
    if (!this.state.failed) return this.props.children;
    return (
      <PageFrame>
        <FailedState
          title="这个页面出错了，没有显示出来。"
          onRetry={() => this.setState({ failed: false })}
        />
      </PageFrame>
    );
  }
}
