/** Resolves when all images on the visible part of the page have loaded or failed. */
export async function visibleImagesLoaded(): Promise<void> {
  const pictures = [...document.images].filter((picture) => {
    // Measuring an image on a covered page would force a layout of that whole page.
    if (!picture.checkVisibility()) return false;
    const { top, bottom, left, right } = picture.getBoundingClientRect();
    // Images further down may never load.
    return bottom > 0 && top < innerHeight && right > 0 && left < innerWidth;
  });
  await Promise.allSettled(pictures.map((picture) => picture.decode()));
}
