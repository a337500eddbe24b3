/** Called with the share of the body that is sent, from 0 to 1. */
export type UploadProgress = (share: number) => void;

/**
 * Like `fetch`, but with `XMLHttpRequest`, because only that reports the progress of an upload. It always follows
 * redirects, so an upload that arrived at another address is rejected afterwards.
 */
export function uploadWithProgress(
  address: string,
  { method = 'POST', headers, body }: RequestInit,
  onProgress: UploadProgress,
): Promise<Response> {
  return new Promise((resolve, reject) => {
    const request = new XMLHttpRequest();
    request.open(method, address);
    for (const [name, value] of new Headers(headers)) request.setRequestHeader(name, value);
    request.responseType = 'arraybuffer';
    request.upload.onprogress = ({ loaded, total }) => onProgress(total > 0 ? loaded / total : 0);
    request.onload = () => {
      if (request.responseURL !== new URL(address, location.href).href) {
        reject(new TypeError('The body was redirected'));
        return;
      }
      const type = request.getResponseHeader('Content-Type');
      const hasNoBody = [204, 205, 304].includes(request.status);
      resolve(
        new Response(hasNoBody ? null : request.response, {
          status: request.status,
          headers: type ? { 'Content-Type': type } : {},
        }),
      );
    };
    request.onerror = request.onabort = () => reject(new TypeError('The body did not arrive'));
    request.send(body as string);
  });
}
