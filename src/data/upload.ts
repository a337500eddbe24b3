/** Called with the share of the body that is sent, from 0 to 1. */
export type UploadProgress = (share: number) => void;

/** Like `fetch`, but with `XMLHttpRequest`, because only that reports the progress of an upload. */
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
