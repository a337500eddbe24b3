import {
  type ComponentType,
  createContext,
  createElement,
  type ReactNode,
  useContext,
  useLayoutEffect,
  useState,
} from 'react';

/** The code of a screen did not arrive. Whoever draws the screen again loads it again. */
export class LoadFailure extends Error {
  override name = 'LoadFailure';
}

/** What stands in the place of a component whose code is on its way. */
export const LoadingPlace = createContext<ReactNode>(null);

export type LazyComponent<Props extends object> = ComponentType<Props> & {
  /** Loads the code before anybody opens it. Never fails: what didn't arrive is loaded when it is drawn. */
  preload(): Promise<void>;
};

/**
 * A component whose code is loaded when it is first drawn or preloaded; from then on it is drawn at once. React's own
 * `lazy` holds a page back for 300 ms even if its code is there, and keeps a failure for ever.
 */
export function lazyComponent<Props extends object>(load: () => Promise<ComponentType<Props>>): LazyComponent<Props> {
  let arrived: ComponentType<Props> | undefined;
  let arriving: Promise<ComponentType<Props>> | undefined;
  const fetch = async () => {
    arriving ??= load();
    try {
      arrived = await arriving;
      return arrived;
    } finally {
      arriving = undefined;
    }
  };

  // biome-ignore lint/correctness/noComponentHookFactories: called once for each screen, when its module is loaded
  function Lazy(props: Props) {
    const [component, setComponent] = useState(() => arrived);
    const [failure, setFailure] = useState<LoadFailure>();
    const loading = useContext(LoadingPlace);
    useLayoutEffect(() => {
      if (component) return;
      fetch().then(
        (component) => setComponent(() => component),
        (cause) => setFailure(new LoadFailure('The code of this screen could not be loaded', { cause })),
      );
    }, [component]);
    if (failure) throw failure;
    return component ? createElement(component, props) : loading;
  }
  const preload = async () => {
    await fetch().catch(() => {});
  };
  return Object.assign(Lazy, { preload });
}
