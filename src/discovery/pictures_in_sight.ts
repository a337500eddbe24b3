/** Resolves when every picture that can be seen now is there, or has failed. */
export async function picturesInSight(): Promise<void> {
  const pictures = [...document.images].filter((picture) => {
    // Measuring one on a covered page would lay out that whole page.
    if (!picture.checkVisibility()) return false;
    const { top, bottom, left, right } = picture.getBoundingClientRect();
    // The others may never be fetched.
    return bottom > 0 && top < innerHeight && right > 0 && left < innerWidth;
  });
  await Promise.allSettled(pictures.map((picture) => picture.decode()));
}
