import { ApiFailure } from './api_failure.ts';

/**
 * For requests that cost something, when the device's storage is full or blocked. They aren't sent then: after a crash,
 * the app wouldn't know about them, and the user might pay twice. A retry only helps once there is space.
 */
export function storageFailure(): ApiFailure {
  return new ApiFailure(
    'Não foi possível salvar o pedido neste dispositivo, por isso nada foi enviado. Libere espaço ou permita que o navegador salve dados do Orvik e tente novamente.',
    'not_kept',
    0,
  );
}
