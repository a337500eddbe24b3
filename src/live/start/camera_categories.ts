/** What a host can choose for a live with the camera. Source texts; the back-end takes no others. */
export const cameraCategories = ['Conversa', 'Música', 'Lifestyle'];
