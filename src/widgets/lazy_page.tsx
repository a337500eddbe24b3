import type { ComponentType, ReactNode } from 'react';
import { type LazyComponent, lazyComponent } from '../toolkit/lazy_component.tsx';

async function loadMaterial() {
  const { Material, prepareDirection } = await import('./material_setup.tsx');
  await prepareDirection();
  return Material;
}

/** What Material's controls need around them. The first screen has none of them and does without all their code. */
export const Material: LazyComponent<{ children: ReactNode }> = lazyComponent(loadMaterial);

/** A page that is loaded when it is first opened, and with it what Material's controls need. */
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
