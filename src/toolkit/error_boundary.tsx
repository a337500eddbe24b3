import { Component, type ReactNode } from 'react';

/** Draws what stands in the place of something that broke. */
export type RenderFailure = (tryAgain: () => void, error: unknown) => ReactNode;

interface ErrorBoundaryProps {
  renderFailure: RenderFailure;
  children: ReactNode;
}

/** Keeps a page that breaks from taking the others with it. */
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
