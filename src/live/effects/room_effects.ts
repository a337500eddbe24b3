import { tr } from '../../i18n/locale.ts';
import type { LocalMedia } from '../../media/capture/local_media.ts';
import type { CameraEffects } from '../../media/effects/camera_effects.ts';
import { isShownOnPage } from '../../session/outcome_snack_bar.ts';
import { showSnackBar } from '../../toolkit/snack_bar.tsx';
import { StaleGuard } from '../../toolkit/stale_guard.ts';
import { logFailure, logStep } from '../../toolkit/step_log.ts';
import type { LiveController } from '../room/live_controller.ts';
import {
  availableEffectProviders,
  canDrawEffects,
  chooseEffectProvider,
  type EffectProvider,
  effectCatalogPath,
  effectIdAllowed,
} from './effect_engines.ts';
import { fetchEffectFile } from './effect_file.ts';
import { NativeEffects } from './native_effects.ts';

/** The effects on the host's camera, which the host and all viewers see. */
export class RoomEffects {
  /** The usable engines. Empty until the back-end has listed them. */
  providers: readonly EffectProvider[] = [];
  provider: EffectProvider | undefined;
  /** The list of engines and effects is being loaded. */
  isLoadingCatalog = false;
  /** The current effect. */
  id = 'none';
  /** An effect is being applied or removed. The camera can't be switched meanwhile. */
  isChanging = false;
  /** Translated. Why the last change failed. */
  message: string | undefined;

  /** Loaded when the host first opens the sheet with the effects. */
  private engine: Promise<CameraEffects> | undefined;
  private readonly local: LocalMedia;
  private readonly native = new NativeEffects();
  private readonly loads = new StaleGuard();

  constructor(private readonly controller: LiveController) {
    const { local } = controller.media;
    this.local = local;
    local.subscribe(() => {
      if (local.camera && this.native.isLeftBehindBy(local.camera)) void this.putOnAgain();
    });
  }

  /** Whether there is a camera. False for viewers, audio rooms and shared screens. */
  get supported(): boolean {
    return this.controller.isHosting && this.local.camera !== undefined;
  }

  get available(): boolean {
    return this.supported && this.provider !== undefined;
  }

  /**
   * Called when the camera has opened. Callers don't wait for it, because the picture is shown without effects
   * meanwhile.
   */
  async cameraOpened(): Promise<void> {
    await this.loadCatalog();
    await this.putOnAgain();
  }

  /** Applies the effect of the previous camera to the current one. */
  private async putOnAgain(): Promise<void> {
    const { id, provider } = this;
    if (id === 'none' || !provider || !this.local.camera || this.isChanging) return;
    this.id = 'none';
    await this.change(provider, id, 'Selecione novamente o efeito para esta câmera.');
  }

  private async loadCatalog(): Promise<void> {
    const isCurrent = this.loads.begin();
    const { api } = this.controller;
    this.isLoadingCatalog = true;
    try {
      const catalog = await api.request('GET', await effectCatalogPath());
      if (!isCurrent() || this.isChanging) return;
      const before = this.provider?.provider;
      this.providers = availableEffectProviders(catalog);
      this.provider = chooseEffectProvider(this.providers, before ?? String(catalog.provider));
      const isKept = this.provider?.provider === before && this.provider && effectIdAllowed(this.provider, this.id);
      if (!isKept) this.id = 'none';
    } catch (error) {
      logStep('effects: no catalog', error);
    } finally {
      if (isCurrent()) this.isLoadingCatalog = false;
    }
    this.controller.notify();
  }

  /** Called when the host opens the sheet. Loads the face model meanwhile. */
  open(): void {
    this.message = undefined;
    if (!this.supported) return;
    if (!this.provider && !this.isLoadingCatalog) void this.loadCatalog();
    if (!canDrawEffects()) return;
    this.openEngine()
      .then((engine) => engine.load())
      .catch(logFailure('effects: not preloaded'));
  }

  async setEffect(id: string): Promise<void> {
    if (id !== this.id) await this.change(this.provider, id);
  }

  /** Switches to another engine, without an effect. */
  async setEffectProvider(name: string): Promise<void> {
    if (name === this.provider?.provider) return;
    await this.change(
      this.providers.find(({ provider }) => provider === name),
      'none',
    );
  }

  private async change(
    provider: EffectProvider | undefined,
    id: string,
    failure = 'Não foi possível aplicar o efeito. Tente novamente.',
  ): Promise<void> {
    const { controller, local } = this;
    const { stream } = local;
    if (this.isChanging || !controller.isOpen || !this.supported || !this.provider) return;
    if (!provider || !effectIdAllowed(provider, id)) {
      this.showMessage('Efeito indisponível.');
      return;
    }
    /** False once the camera was closed, and its effects with it. */
    const isCurrent = () => controller.isOpen && stream === local.stream;
    const before = { provider: this.provider, id: this.id };
    this.isChanging = true;
    this.message = undefined;
    controller.notify();
    try {
      await this.apply(provider, id, isCurrent);
      if (isCurrent()) Object.assign(this, { provider, id });
    } catch (error) {
      logStep(`effects: ${id} not applied`, error);
      if (isCurrent()) await this.restore(before, isCurrent);
      if (isCurrent()) this.showMessage(failure);
    } finally {
      this.isChanging = false;
      controller.notify();
    }
  }

  private async restore({ provider, id }: { provider: EffectProvider; id: string }, isCurrent: () => boolean) {
    try {
      await this.apply(provider, id, isCurrent);
      // The engine may have crashed meanwhile and reset `id`.
      if (isCurrent()) this.id = id;
    } catch (error) {
      logStep(`effects: ${id} not restored`, error);
      this.id = 'none';
      this.native.close();
      if (isCurrent()) await this.takeOff();
    }
  }

  private async apply(provider: EffectProvider, id: string, isCurrent: () => boolean): Promise<void> {
    if (id === 'none') return this.takeOff();
    const { local } = this;
    if (provider.provider !== 'open') {
      const file = await fetchEffectFile(provider, id, this.controller.api.base);
      if (!isCurrent() || !local.camera) return;
      await this.native.putOn(provider, id, file, local.camera);
      if (!isCurrent()) this.native.close();
      return;
    }
    const engine = await this.openEngine();
    const { camera } = local;
    if (!isCurrent() || !camera) return;
    await engine.putOn(id, camera);
    if (!isCurrent() || !local.camera) return;
    // The camera may have been lost and replaced meanwhile.
    if (local.camera !== camera) engine.setCamera(local.camera);
    await local.filterPicture(engine);
  }

  private async takeOff(): Promise<void> {
    // Sends the plain camera before the filtered track ends, so that viewers see no gap.
    await this.local.filterPicture(undefined);
    (await this.engine)?.takeOff();
    await this.native.takeOff();
  }

  private openEngine(): Promise<CameraEffects> {
    this.engine ??= this.loadEngine().catch((error) => {
      // The next choice loads it again.
      this.engine = undefined;
      throw error;
    });
    return this.engine;
  }

  private async loadEngine(): Promise<CameraEffects> {
    const { CameraEffects } = await import('../../media/effects/camera_effects.ts');
    const engine = new CameraEffects();
    engine.onLost = () => void this.lost();
    return engine;
  }

  /** Sends the plain camera, because the filtered picture has frozen. */
  private async lost(): Promise<void> {
    this.id = 'none';
    await this.local.filterPicture(undefined);
    this.showMessage('Não foi possível aplicar o efeito. Tente novamente.');
  }

  private showMessage(source: string): void {
    this.message = tr(source);
    if (!isShownOnPage(this) && this.controller.isOpen) showSnackBar(this.message);
    this.controller.notify();
  }

  /** Called when the camera closes. The chosen effect is applied again when it opens next time. */
  release(): void {
    this.loads.end();
    this.isLoadingCatalog = false;
    this.engine?.then((engine) => engine.close()).catch(() => {});
    this.engine = undefined;
    this.native.close();
  }
}
