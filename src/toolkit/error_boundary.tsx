import { Component, type ReactNode } from 'react';

/** Renders the replacement for a component that threw an error. */
export type RenderFailure = (tryAgain: () => void, error: unknown) => ReactNode;

interface ErrorBoundaryProps {
  renderFailure: RenderFailure;
  children: ReactNode;
}

/** The error boundary of one page. Catches its errors, so that the other pages keep working. */
export class ErrorBoundary extends Component<ErrorBoundaryProps, { failure?: { error: unknown } }> {
  override state: { failure?: { error: unknown } } = {};

  static getDerivedStateFromError(error: unknown) {
    return { failure: { error } };
  }

  private readonly tryAgain = () => this.setState({ failure: undefined });

  override render(): ReactNode {
    const { failure } = this.state;
    return failure ? this.props.renderFailure(this.tryAgain, failure.error) : this.props.children;
  }
}
