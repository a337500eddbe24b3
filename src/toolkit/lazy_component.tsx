import { type ComponentType, createElement, lazy } from 'react';

/** The code of a screen did not arrive. */
export class LoadFailure extends Error {
  override name = 'LoadFailure';

  constructor(
    cause: unknown,
    /** Makes the next drawing load again. For the boundary that shows the failure: any earlier would go in circles. */
    readonly forget: () => void,
  ) {
    super('The code of this screen could not be loaded', { cause });
  }
}

/**
 * A component whose code is loaded when it is first drawn. React's own `lazy` keeps a failure for ever; this one loads
 * anew when the failed page is tried again.
 */
export function lazyComponent<Props extends object>(load: () => Promise<ComponentType<Props>>): ComponentType<Props> {
  const prepare = () =>
    lazy(() =>
      load().then(
        (component) => ({ default: component }),
        (error) => {
          throw new LoadFailure(error, () => {
            loaded = prepare();
          });
        },
      ),
    );
  let loaded = prepare();
  return (props) => createElement(loaded as ComponentType<Props>, props);
}
