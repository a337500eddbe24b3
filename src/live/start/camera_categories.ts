/** The categories of a camera live. Source texts for `tr`; the back-end accepts no others. */
export const cameraCategories = ['Conversa', 'Música', 'Lifestyle'];
