import { Component, type ComponentType, type ReactNode } from 'react';
import type { FailureProps } from './LoadFailure';

interface ErrorBoundaryProps {
  /** Shown instead of the failed part. By default, nothing is shown. */
  view?: ComponentType<FailureProps>;
  /** The same for a stand-in without a button for another attempt. */
  standIn?: ReactNode;
  /** When this changes, the part is shown again. */
  subject?: unknown;
  onFailure?: () => void;
  children: ReactNode;
}

interface ErrorBoundaryState {
  failure?: { error: unknown };
  subject?: unknown;
}

/** Limits a failure to this part of the page. */
export class ErrorBoundary extends Component<ErrorBoundaryProps, ErrorBoundaryState> {
  override state: ErrorBoundaryState = {};

  static getDerivedStateFromError(error: unknown): ErrorBoundaryState {
    return { failure: { error } };
  }

  static getDerivedStateFromProps({ subject }: ErrorBoundaryProps, state: ErrorBoundaryState) {
    return subject === state.subject ? null : { subject, failure: undefined };
  }

  override componentDidCatch(): void {
    this.props.onFailure?.();
  }

  private readonly reset = () => this.setState({ failure: undefined });

  override render() {
    const { view: View, standIn = null, children } = this.props;
    const { failure } = this.state;
    if (!failure) return children;
    return View ? <View error={failure.error} reset={this.reset} /> : standIn;
  }
}
