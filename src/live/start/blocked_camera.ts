import { tr } from '../../i18n/locale.ts';

/**
 * Browsers don't ask again after the user has denied access. Returns a text that says where the user can allow camera
 * and microphone, or undefined if the browser would still ask. `onAllowed` runs when neither is blocked any more,
 * unless `signal` was aborted.
 */
export async function blockedCameraHelp(onAllowed: () => void, signal: AbortSignal): Promise<string | undefined> {
  const permissions = await Promise.all(
    ['camera', 'microphone'].map((name) => navigator.permissions.query({ name: name as PermissionName })),
  );
  const isBlocked = () => permissions.some(({ state }) => state === 'denied');
  if (!isBlocked()) return undefined;
  for (const permission of permissions) {
    permission.addEventListener('change', () => isBlocked() || onAllowed(), { signal });
  }
  return wherePermissionsAre();
}

function wherePermissionsAre(): string {
  if (window.orvikHost) {
    return tr('Abra as configurações do aparelho e permita que o Orvik Live use a câmera e o microfone.');
  }
  // An installed app has no address bar, but shares its permissions with the browser.
  if (matchMedia('(display-mode: standalone)').matches) {
    return tr(
      'A câmera ou o microfone está bloqueado. Abra o Orvik Live no navegador, toque no ícone ao lado do endereço e permita os dois.',
    );
  }
  if (/Android/.test(navigator.userAgent)) {
    return tr(
      'A câmera ou o microfone está bloqueado. Toque no ícone ao lado do endereço, abra “Permissões” e permita os dois.',
    );
  }
  return tr('A câmera ou o microfone está bloqueado. Clique no ícone ao lado do endereço e permita os dois.');
}
