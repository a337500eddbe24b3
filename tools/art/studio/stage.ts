import {
  Box2,
  BufferAttribute,
  type BufferGeometry,
  Color,
  type DataTexture,
  DoubleSide,
  FloatType,
  Group,
  MathUtils,
  type Matrix4,
  Mesh,
  MeshBasicMaterial,
  type MeshPhysicalMaterial,
  PerspectiveCamera,
  Scene,
  type ShaderMaterial,
  Vector2,
  Vector3,
  WebGLRenderer,
  WebGLRenderTarget,
} from 'three';
import { mergeGeometries } from 'three/examples/jsm/utils/BufferGeometryUtils.js';
import type { Cut } from './cuts.ts';
import { develop, type Finish, type Photo } from './develop.ts';
import { jewelLight, type Lighting, panorama, sparkleLight } from './lamps.ts';
import type { Look } from './looks.ts';
import { material, mirrorIn } from './mirrors.ts';
import { type Hall, hallMaterial, hallPanorama } from './near_lights.ts';
import { neighbourhood } from './neighbourhood.ts';
import { type Point, within } from './places.ts';
import type { Star } from './stars.ts';
import { type Stone, stoneMaterial } from './stones.ts';

interface View {
  /** The size of the picture. */
  width: number;
  height: number;
  /** The visible height in the scene's units. */
  view?: number;
  /** The camera's angle above the subject, in degrees. */
  lift?: number;
  /** The point at which the camera looks. */
  at?: Point;
  distance?: number;
  /** The camera's position around the subject, in degrees to the right. */
  turn?: number;
  /** The camera's roll in degrees. The subject leans to the right. */
  tilt?: number;
  /** The aspect ratio of the view, for pictures that are stretched later. By default that of the picture. */
  aspect?: number;
  light?: Lighting | Hall;
  /** The resolution for reflections between parts, along the longest side. */
  cells?: number;
  /** Materials to replace, also in ready-made subjects. */
  instead?: ReadonlyMap<Look, Look>;
}

let renderer: WebGLRenderer | undefined;
let sharpness = 1;

/** Renders the pictures of all later stages larger by this factor. */
export function setSharpness(times: number): void {
  sharpness = times;
}

/** Created with the first picture, so that code which only arranges parts also runs without a browser. */
function theRenderer(): WebGLRenderer {
  if (!renderer) {
    renderer = new WebGLRenderer({ antialias: false, alpha: true });
    renderer.setClearColor(0, 0);
  }
  return renderer;
}

const depthOnly = new MeshBasicMaterial({ colorWrite: false, side: DoubleSide });

/** A scene in which a subject is built, lit and rendered. */
export class Stage {
  readonly width: number;
  readonly height: number;
  readonly scene = new Scene();
  /** Contains all parts. Turn or move it to transform the whole subject. */
  readonly body = new Group();
  readonly camera: PerspectiveCamera;
  readonly stones: Mesh<BufferGeometry, ShaderMaterial>[] = [];
  private readonly cells: number;
  private readonly hall: Hall | undefined;
  private readonly instead: ReadonlyMap<Look, Look>;
  private readonly lamps: DataTexture;
  private readonly sparkle = panorama(sparkleLight);
  private readonly parts = new Map<Look, BufferGeometry[]>();
  private readonly stoneShapes: BufferGeometry[] = [];
  /** The positions of parts that `bendAround` moves without deforming them. */
  private readonly wholes = new Map<BufferGeometry | Mesh, Vector3>();
  private readonly materials = new Map<Look, MeshPhysicalMaterial>();
  private meshes: Mesh[] = [];
  private readonly target: Vector3;
  private readonly distance: number;

  constructor({
    width,
    height,
    view = 2,
    lift = 0,
    at = [0, 0, 0],
    distance = 12,
    turn = 0,
    tilt = 0,
    aspect = width / height,
    light = jewelLight,
    cells = 144,
    instead = new Map(),
  }: View) {
    this.width = Math.round(width * sharpness);
    this.height = Math.round(height * sharpness);
    this.cells = cells;
    this.hall = 'strips' in light ? light : undefined;
    this.lamps = 'strips' in light ? hallPanorama(light) : panorama(light);
    this.instead = instead;
    this.scene.environment = this.lamps;
    this.scene.add(this.body);
    const angle = MathUtils.radToDeg(Math.atan(view / 2 / distance));
    this.camera = new PerspectiveCamera(2 * angle, aspect, distance / 4, distance * 2.5);
    this.target = new Vector3(...at);
    this.distance = distance;
    this.lookFrom(lift, turn, tilt);
  }

  /** Moves the camera around the subject. The lamps stay in place. */
  lookFrom(lift: number, turn: number, tilt = 0): void {
    const [raised, aside] = [MathUtils.degToRad(lift), MathUtils.degToRad(turn)];
    const [flat, { camera }] = [Math.cos(raised), this];
    camera.position.set(Math.sin(aside) * flat, Math.sin(raised), Math.cos(aside) * flat);
    camera.position.multiplyScalar(this.distance).add(this.target);
    camera.lookAt(this.target);
    camera.rotateZ(MathUtils.degToRad(tilt));
    camera.updateMatrixWorld();
  }

  /** Parts with the same look become one mesh, so looks should be constants. */
  add(wanted: Look, shape: BufferGeometry, at?: Matrix4): BufferGeometry {
    const look = this.instead.get(wanted) ?? wanted;
    const geometry = shape.clone();
    if (at) geometry.applyMatrix4(at);
    const count = geometry.attributes.position!.count;
    if (!geometry.index) geometry.setIndex(Array.from({ length: count }, (_, i) => i));
    if (at && at.determinant() < 0) turnInsideOut(geometry);
    if (!geometry.attributes.color) {
      geometry.setAttribute('color', new BufferAttribute(new Float32Array(count * 3).fill(1), 3));
    }
    const used = ['position', 'normal', 'color', ...(look.map ? ['uv'] : [])];
    for (const name of Object.keys(geometry.attributes)) if (!used.includes(name)) geometry.deleteAttribute(name);
    const others = this.parts.get(look);
    if (others) others.push(geometry);
    else this.parts.set(look, [geometry]);
    return geometry;
  }

  /** A stone without a setting. `setStone` adds the metal. */
  stone(cut: Cut, stone: Stone, at: Matrix4): Mesh<BufferGeometry, ShaderMaterial> {
    const mesh = new Mesh(cut.geometry, stoneMaterial(cut, stone, this.lamps, this.sparkle));
    mesh.applyMatrix4(at);
    this.body.add(mesh);
    this.stones.push(mesh);
    const shape = cut.geometry.clone().applyMatrix4(at);
    shape.setIndex(Array.from({ length: shape.attributes.position!.count }, (_, i) => i));
    this.stoneShapes.push(withMetal(shape, new Color(stone.color), 0.6));
    return mesh;
  }

  /** A view of this stage for something that is built around the origin. It is placed at `at`. */
  at(at: Matrix4): Stage {
    const there = Object.create(this) as Stage;
    there.add = (look, shape, inner) => this.add(look, shape, inner ? within(at, inner) : at);
    there.stone = (cut, stone, inner) => this.stone(cut, stone, within(at, inner));
    there.whole = (inner) => this.whole(within(at, inner)).at(at);
    return there;
  }

  /** A view of this stage for something at `at` that `bendAround` moves as a whole, without deforming it. */
  whole(at: Matrix4): Stage {
    const spot = new Vector3().setFromMatrixPosition(at);
    const keep = <T extends BufferGeometry | Mesh>(part: T): T => {
      if (!this.wholes.has(part)) this.wholes.set(part, spot);
      return part;
    };
    const there = Object.create(this) as Stage;
    there.add = (look, shape, inner) => keep(this.add(look, shape, inner));
    there.stone = (cut, stone, inner) => keep(this.stone(cut, stone, inner));
    return there;
  }

  /** Like `bend`, but parts added through `whole` keep their shape. */
  bendAround(move: (spot: Vector3) => Vector3): this {
    const way = (spot: Vector3) => move(spot.clone()).sub(spot);
    for (const part of [...this.parts.values()].flat()) {
      const whole = this.wholes.get(part);
      if (whole) {
        const { x, y, z } = way(whole);
        part.translate(x, y, z);
        continue;
      }
      const { position } = part.attributes;
      const spot = new Vector3();
      for (let i = 0; i < position!.count; i++) {
        const { x, y, z } = move(spot.fromBufferAttribute(position!, i));
        position!.setXYZ(i, x, y, z);
      }
    }
    for (const [i, stone] of this.stones.entries()) {
      const whole = this.wholes.get(stone);
      const from = stone.position.clone();
      const by = way(whole ?? from);
      stone.position.add(by);
      // A crystal without a setting becomes shorter if its place does.
      const size = whole ? 1 : Math.min(1, stone.position.length() / from.length());
      stone.scale.multiplyScalar(size);
      const to = stone.position;
      this.stoneShapes[i]!.translate(-from.x, -from.y, -from.z).scale(size, size, size).translate(to.x, to.y, to.z);
    }
    return this;
  }

  /** Moves all vertices of the added parts, and the stones as a whole. */
  bend(move: (spot: Vector3) => Vector3): this {
    const spot = new Vector3();
    for (const { attributes } of [...this.parts.values()].flat()) {
      const { position } = attributes;
      for (let i = 0; i < position!.count; i++) {
        const { x, y, z } = move(spot.fromBufferAttribute(position!, i));
        position!.setXYZ(i, x, y, z);
      }
    }
    for (const [i, stone] of this.stones.entries()) {
      const by = move(stone.position.clone()).sub(stone.position);
      stone.position.add(by);
      this.stoneShapes[i]!.translate(by.x, by.y, by.z);
    }
    return this;
  }

  /**
   * Adds the parts to the scene and computes their reflections of each other. That takes seconds, so parts that only
   * sway can keep the earlier reflections.
   */
  build({ mirrors = true } = {}): this {
    for (const mesh of this.meshes) {
      this.body.remove(mesh);
      mesh.geometry.dispose();
    }
    const all = [...this.stoneShapes];
    this.meshes = [...this.parts].map(([look, shapes]) => {
      const geometry = mergeGeometries(shapes)!;
      if (!this.hall && mirrors) all.push(withMetal(geometry.clone(), new Color(look.color), look.metalness ?? 0));
      const surface = this.materials.get(look) ?? (this.hall ? hallMaterial(look, this.hall) : material(look));
      this.materials.set(look, surface);
      return new Mesh(geometry, surface);
    });
    this.body.add(...this.meshes);
    if (!this.hall && mirrors) mirrorIn(neighbourhood(mergeGeometries(all)!, this.cells));
    return this;
  }

  /** Removes the parts, but not the stones, to build another moment. */
  clear(): void {
    this.parts.clear();
  }

  /** Moves the camera so that the subject fills the picture, with a margin relative to its size. */
  fit(margin = 0.02): this {
    const box = new Box2();
    const point = new Vector3();
    this.body.updateMatrixWorld();
    for (const mesh of [...this.meshes, ...this.stones]) {
      const { position } = mesh.geometry.attributes;
      for (let i = 0; i < position!.count; i++) {
        point.fromBufferAttribute(position!, i).applyMatrix4(mesh.matrixWorld).project(this.camera);
        box.expandByPoint(new Vector2((point.x + 1) / 2, (1 - point.y) / 2));
      }
    }
    const middle = box.getCenter(new Vector2());
    const size = box.getSize(new Vector2());
    const side = Math.max(size.x, size.y) * (1 + 2 * margin);
    this.camera.setViewOffset(
      this.width,
      this.height,
      (middle.x - side / 2) * this.width,
      (middle.y - side / 2) * this.height,
      side * this.width,
      side * this.height,
    );
    return this;
  }

  /** Returns the pixel where a point of the subject appears. */
  pixel(spot: Vector3): [number, number] {
    this.body.updateMatrixWorld();
    const { x, y } = spot.clone().applyMatrix4(this.body.matrixWorld).project(this.camera);
    return [((x + 1) / 2) * this.width, ((1 - y) / 2) * this.height];
  }

  /** `fine`: samples per pixel in each direction. */
  photograph(finish: Finish = {}, stars: readonly Star[] = [], fine = 3): Photo {
    const { width, height } = this;
    const sized = stars.map((star) => ({ ...star, size: star.size * sharpness }));
    return develop(this.expose(width * fine, height * fine), { width, height, fine }, finish, sized);
  }

  private expose(width: number, height: number): Float32Array {
    const target = new WebGLRenderTarget(width, height, { type: FloatType });
    const light = new Float32Array(width * height * 4);
    const renderer = theRenderer();
    renderer.setRenderTarget(target);
    renderer.autoClear = true;
    // Renders the depth first, so that hidden surfaces aren't lit. Not in a hall, where lighting is cheap and some
    // surfaces have holes.
    if (!this.hall) {
      this.scene.overrideMaterial = depthOnly;
      renderer.render(this.scene, this.camera);
      this.scene.overrideMaterial = null;
      renderer.autoClear = false;
    }
    renderer.render(this.scene, this.camera);
    renderer.readRenderTargetPixels(target, 0, 0, width, height, light);
    target.dispose();
    return light;
  }
}

/** Reverses the faces of a mirrored part, which would otherwise be inside out. */
function turnInsideOut({ index }: BufferGeometry): void {
  for (let i = 0; i < (index?.count ?? 0); i += 3) {
    const first = index!.getX(i);
    index!.setX(i, index!.getX(i + 1));
    index!.setX(i + 1, first);
  }
}

/** Writes a part's colour and metalness to its vertices. */
function withMetal(geometry: BufferGeometry, color: Color, metal: number): BufferGeometry {
  const { position, color: own } = geometry.attributes;
  const values = new Float32Array(position!.count * 4);
  for (let i = 0; i < position!.count; i++) {
    const tint = own ? [own.getX(i), own.getY(i), own.getZ(i)] : [1, 1, 1];
    values.set([color.r * tint[0]!, color.g * tint[1]!, color.b * tint[2]!, metal], i * 4);
  }
  geometry.deleteAttribute('uv');
  return geometry.setAttribute('color', new BufferAttribute(values, 4));
}
