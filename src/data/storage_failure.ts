import { ApiFailure } from './api_failure.ts';

/**
 * The device keeps nothing: its storage is full, or the browser refuses it. Whatever costs something isn't sent then, for
 * after a crash nobody would know of it, and it would be paid twice. Trying again helps only once there is room.
 */
export function storageFailure(): ApiFailure {
  return new ApiFailure(
    'Este dispositivo não conseguiu guardar o pedido, por isso nada foi enviado. Libere espaço ou permita que o navegador guarde dados do Orvik e tente novamente.',
    'not_kept',
    0,
  );
}
