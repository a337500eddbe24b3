import { type ComponentType, createElement, lazy, useState } from 'react';

/**
 * A component whose code is loaded when it is first drawn. React's own `lazy` keeps a failure for ever; here, the next
 * attempt (a page that is tried again) loads anew.
 */
export function lazyComponent<Props extends object>(load: () => Promise<ComponentType<Props>>): ComponentType<Props> {
  const prepare = () =>
    lazy(async () => {
      try {
        return { default: await load() };
      } catch (error) {
        loaded = prepare();
        throw error;
      }
    });
  let loaded = prepare();
  // biome-ignore lint/correctness/noComponentHookFactories: made once for each module, never while drawing
  return function LazyComponent(props: Props) {
    const [component] = useState(() => loaded);
    return createElement(component as ComponentType<Props>, props);
  };
}
