import type { ComponentType, ReactNode } from 'react';
import { type LazyComponent, lazyComponent } from '../toolkit/lazy_component.tsx';

async function loadMaterial() {
  const { Material, prepareDirection } = await import('./material_setup.tsx');
  await prepareDirection();
  return Material;
}

/** The providers that Material UI's components need. Loaded later, because the first screen uses none of them. */
export const Material: LazyComponent<{ children: ReactNode }> = lazyComponent(loadMaterial);

/** A page whose code is loaded when it is first opened, together with Material UI. */
export function lazyPage<Props extends object>(load: () => Promise<ComponentType<Props>>): LazyComponent<Props> {
  return lazyComponent(async () => {
    // Loads `Material` through its `preload`, so that the first dialog or sheet over the page opens immediately.
    const [Page] = await Promise.all([load(), Material.preload()]);
    return (props: Props) => (
      <Material>
        <Page {...props} />
      </Material>
    );
  });
}
