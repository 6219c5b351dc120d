import { Component, type ReactNode } from "react";

interface CatchErrorsProps {
  children: ReactNode;
  fallback: (error: unknown, retry: () => void) => ReactNode;
  onError?: (error: unknown) => void;
  /** Where the teacher is: elsewhere, the failure no longer matters. */
  place?: string;
}

interface CatchErrorsState {
  place?: string;
  failure?: { error: unknown };
}

/** Draws something else in place of what can't be drawn. */
export class CatchErrors extends Component<CatchErrorsProps, CatchErrorsState> {
  override state: CatchErrorsState = { place: this.props.place };

  static getDerivedStateFromError(error: unknown): CatchErrorsState {
    return { failure: { error } };
  }

  static getDerivedStateFromProps({ place }: CatchErrorsProps, state: CatchErrorsState) {
    return place === state.place ? null : { place, failure: undefined };
  }

  override componentDidCatch(error: unknown): void {
    this.props.onError?.(error);
  }

  override render(): ReactNode {
    const { failure } = this.state;
    if (!failure) return this.props.children;
    return this.props.fallback(failure.error, () => this.setState({ failure: undefined }));
  }
}
