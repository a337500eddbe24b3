import { Component, type ReactNode } from 'react';
import { LoadFailure } from './lazy_component.tsx';

interface ErrorBoundaryProps {
  renderFailure: (tryAgain: () => void) => ReactNode;
  children: ReactNode;
}

/** Keeps a page that breaks from taking the others with it. */
export class ErrorBoundary extends Component<ErrorBoundaryProps, { failed: boolean }> {
  override state = { failed: false };

  static getDerivedStateFromError() {
    return { failed: true };
  }

  override componentDidCatch(error: unknown): void {
    if (error instanceof LoadFailure) error.forget();
  }

  private readonly tryAgain = () => this.setState({ failed: false });

  override render(): ReactNode {
    return this.state.failed ? this.props.renderFailure(this.tryAgain) : this.props.children;
  }
}
