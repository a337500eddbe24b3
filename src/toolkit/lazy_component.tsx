import {
  type ComponentType,
  createContext,
  createElement,
  type ReactNode,
  useContext,
  useLayoutEffect,
  useState,
} from 'react';
import { pause } from './pause.ts';

/** The code of a page failed to load. Rendering the page again retries it. */
export class LoadFailure extends Error {
  override name = 'LoadFailure';
}

/** The placeholder while a component's code is loading. */
export const LoadingPlace = createContext<ReactNode>(null);

export type LazyComponent<Props extends object> = ComponentType<Props> & {
  /**
   * Loads the code before it is needed. Resolves to whether it is there. After a failure, rendering the component retries.
   */
  preload(): Promise<boolean>;
};

/** Milliseconds. */
const retryPause = 500;

/**
 * Lazy loading: a component whose code is loaded when it is first rendered or preloaded. Unlike React's `lazy`, it
 * renders immediately when its code is there (`lazy` waits 300 ms), and it retries after a failure.
 */
export function lazyComponent<Props extends object>(load: () => Promise<ComponentType<Props>>): LazyComponent<Props> {
  let arrived: ComponentType<Props> | undefined;
  let arriving: Promise<ComponentType<Props>> | undefined;
  const fetch = async () => {
    // Retries once by itself, because a change from Wi-Fi to mobile data cancels all running requests.
    arriving ??= load().catch(async () => {
      await pause(retryPause);
      return load();
    });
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
  const preload = () =>
    fetch().then(
      () => true,
      () => false,
    );
  return Object.assign(Lazy, { preload });
}
