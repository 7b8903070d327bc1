import { Component, type ComponentType, type ReactNode } from 'react';
import type { FailureProps } from '../ui/layers/LoadFailure';

interface ErrorBoundaryProps {
  /** Shown in place of what failed; nothing by default. */
  view?: ComponentType<FailureProps>;
  /** A failure is forgotten when this changes. */
  subject?: unknown;
  children: ReactNode;
}

interface ErrorBoundaryState {
  failure?: { error: unknown };
  subject?: unknown;
}

/** Keeps a failure from taking along what stands around it. */
export class ErrorBoundary extends Component<ErrorBoundaryProps, ErrorBoundaryState> {
  override state: ErrorBoundaryState = {};

  static getDerivedStateFromError(error: unknown): ErrorBoundaryState {
    return { failure: { error } };
  }

  static getDerivedStateFromProps({ subject }: ErrorBoundaryProps, state: ErrorBoundaryState) {
    return subject === state.subject ? null : { subject, failure: undefined };
  }

  private readonly reset = () => this.setState({ failure: undefined });

  override render() {
    const { view: View, children } = this.props;
    const { failure } = this.state;
    if (!failure) return children;
    return View ? <View error={failure.error} reset={this.reset} /> : null;
  }
}
