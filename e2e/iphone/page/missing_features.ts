/** What Chromium has and Safari 18 on iPhones lacks, as far as the app or a vendor's client looks for it. */
const missing: Array<[owner: object, ...names: PropertyKey[]]> = [
  [MediaDevices.prototype, 'getDisplayMedia', 'setCaptureHandleConfig'],
  [HTMLMediaElement.prototype, 'setSinkId', 'sinkId', 'captureStream'],
  [AudioContext.prototype, 'setSinkId', 'sinkId'],
  [Element.prototype, 'requestFullscreen', 'webkitRequestFullscreen', 'webkitRequestFullScreen'],
  [Document.prototype, 'exitFullscreen', 'fullscreenEnabled', 'webkitFullscreenEnabled'],
  [RTCRtpSender.prototype, 'createEncodedStreams'],
  [RTCRtpReceiver.prototype, 'createEncodedStreams', 'jitterBufferTarget'],
  [ReadableStream.prototype, Symbol.asyncIterator, 'values'],
  [Navigator.prototype, 'userAgentData', 'connection'],
  [window, 'MediaStreamTrackProcessor', 'MediaStreamTrackGenerator', 'AudioData', 'ImageDecoder', 'BarcodeDetector'],
  [window, 'requestIdleCallback', 'cancelIdleCallback', 'scheduler', 'navigation'],
  [window, 'documentPictureInPicture', 'Notification', 'PushManager'],
];
for (const [owner, ...names] of missing) for (const name of names) Reflect.deleteProperty(owner, name);

// Safari on iPhones never asks before a page is closed or reloaded.
const { addEventListener: listen } = EventTarget.prototype;
EventTarget.prototype.addEventListener = function (this: EventTarget | undefined, type, ...rest) {
  if (type !== 'beforeunload') listen.call(this ?? window, type, ...rest);
};
