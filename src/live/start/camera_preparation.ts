import { failureText } from '../../data/api_failure.ts';
import { tr } from '../../i18n/locale.ts';
import type { PageNavigator, StackRoute } from '../../toolkit/navigator.tsx';
import type { LiveController } from '../room/live_controller.ts';
import { blockedCameraHelp } from './blocked_camera.ts';
import { LivePreparation } from './live_preparation.ts';

/** Source texts for `tr`. The back-end accepts no others. */
export const cameraCategories = ['Conversa', 'Música', 'Lifestyle'];

export class CameraPreparation extends LivePreparation {
  category = cameraCategories[0]!;
  opening = false;
  /**
   * Set when another part of the app uses the microphone. A retry can't help, so the page offers to go back instead.
   */
  refusal: string | undefined;
  /** Tells where to allow the camera, when the browser doesn't ask any more. */
  help: string | undefined;
  /** Aborted when the next attempt begins. */
  private attempt = new AbortController();

  constructor(live: LiveController, navigator: PageNavigator, route: StackRoute) {
    super(live, navigator, route);
    void this.openCamera();
  }

  choose(category: string): void {
    this.category = category;
    this.notify();
  }

  async openCamera(): Promise<void> {
    const { live } = this;
    if (this.opening) return;
    // The camera was lost during the preview, and may be available again.
    if (live.media.local.stream) return live.media.toggleCamera();
    this.attempt.abort();
    this.attempt = new AbortController();
    const { signal } = this.attempt;
    this.opening = true;
    this.refusal = undefined;
    this.help = undefined;
    this.notify();
    try {
      await live.publishing.prepareCamera();
    } catch (error) {
      this.refusal = failureText(error, tr('Permita o acesso à câmera e ao microfone para preparar sua live.'));
    }
    if (live.publishing.isAccessRefused) {
      this.help = await blockedCameraHelp(() => void this.openCamera(), signal).catch(() => undefined);
    }
    this.opening = false;
    this.notify();
  }

  override dispose(): void {
    this.attempt.abort();
    super.dispose();
  }

  protected publish(): Promise<boolean> {
    return this.live.publishing.publish(this.title, this.category);
  }
}

/** Whether the camera's picture is visible. Only then can the live start. */
export function hasPicture({ isHosting, media }: LiveController): boolean {
  return isHosting && media.hasVideo && media.cameraEnabled;
}
