/** The Google "G" in its four colours, in a square of 1 × 1. */
export function drawGoogleG(context: CanvasRenderingContext2D): void {
  const width = 0.2;
  // Half of the stroke lies outside the radius, so the ring reaches 0.38 + 0.1 = 0.48 from the
  // middle.
  const radius = 0.48 - width / 2;
  const arc = (from: number, to: number, colour: string) => {
    context.strokeStyle = colour;
    context.lineWidth = width;
    context.beginPath();
    context.arc(0.5, 0.5, radius, (from * Math.PI) / 180, (to * Math.PI) / 180);
    context.stroke();
  };
  // Degrees run clockwise from the right. Neighbouring arcs overlap by 1 degree, so that no gap
  // shows between them.
  arc(-150, -43, '#EA4335');
  arc(150, 211, '#FBBC05');
  arc(48, 151, '#34A853');
  arc(0, 49, '#4285F4');
  // Cuts the bar, which reaches x = 1, at the outer edge of the ring.
  context.beginPath();
  context.arc(0.5, 0.5, radius + width / 2, 0, 2 * Math.PI);
  context.clip();
  context.fillStyle = '#4285F4';
  context.fillRect(0.5, 0.5 - width / 2, 0.5, width);
}
