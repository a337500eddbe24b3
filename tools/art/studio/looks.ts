import { Color, type ColorRepresentation, type MeshPhysicalMaterialParameters } from 'three';

/** The material of a surface. Colours of vertices are multiplied with this one. */
export type Look = MeshPhysicalMaterialParameters & { color: ColorRepresentation };

export const gold: Look = { color: '#ffba45', metalness: 1, roughness: 0.15 };
/** For large smooth parts, which would otherwise reflect the dark half of the studio. */
export const warmGold: Look = {
  color: '#ffd472',
  metalness: 1,
  roughness: 0.21,
  emissive: '#b06c0c',
  emissiveIntensity: 0.4,
};
export const satinGold: Look = { color: '#ffb33a', metalness: 1, roughness: 0.34 };
export const roseGold: Look = { color: '#ff9f7c', metalness: 1, roughness: 0.16 };
export const silver: Look = { color: '#e8ecf2', metalness: 1, roughness: 0.1 };
export const silk: Look = { color: '#ffbe4a', metalness: 0.8, roughness: 0.44 };

export const pearl: Look = {
  color: '#e8d2c8',
  metalness: 0.35,
  roughness: 0.28,
  clearcoat: 1,
  clearcoatRoughness: 0.08,
  iridescence: 0.6,
  iridescenceIOR: 1.5,
};

export const porcelain: Look = {
  color: '#f6efe8',
  metalness: 0,
  roughness: 0.22,
  clearcoat: 1,
  clearcoatRoughness: 0.05,
};

/** With tinted reflections, because white ones would make the colour pale. */
export const petal = (color: string, shine: string): Look => ({
  color,
  metalness: 0,
  roughness: 0.24,
  specularColor: shine,
  specularIntensity: 1,
  emissive: new Color(color).multiplyScalar(0.05),
});

export const foliage: Look = {
  color: '#1f8a3a',
  metalness: 0,
  roughness: 0.5,
  specularColor: '#b8ff9a',
  clearcoat: 0.25,
  clearcoatRoughness: 0.3,
};

export const enamel = (color: string): Look => ({
  color,
  metalness: 0.35,
  roughness: 0.35,
  clearcoat: 1,
  clearcoatRoughness: 0.05,
});

/** Thick and glossy like candy. */
export const candy = (color: string, shine = '#ffffff'): Look => ({
  color,
  metalness: 0,
  roughness: 0.3,
  specularColor: shine,
  clearcoat: 1,
  clearcoatRoughness: 0.04,
});

export const velvet = (color: string): Look => ({
  color,
  metalness: 0,
  roughness: 0.9,
  sheen: 1,
  sheenColor: new Color(color).multiplyScalar(3),
  sheenRoughness: 0.4,
});

/** Glows by itself, with a visible halo above power 2. */
export const lit = (color: string, power = 3): Look => ({
  color: '#000000',
  metalness: 0,
  roughness: 1,
  specularIntensity: 0,
  emissive: color,
  emissiveIntensity: power,
});
