/** Loads the code for phones without the daily work package. A separate file, so that other builds contain none of it. */
export const loadAutomaticPreparation = () => import('./automaticPreparation');
