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
    const [Material, Page] = await Promise.all([loadMaterial(), load()]);
    return (props: Props) => (
      <Material>
        <Page {...props} />
      </Material>
    );
  });
}
