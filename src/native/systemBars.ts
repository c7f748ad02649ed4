/** Importing it is enough: the library registers the plugin itself, and a second time would warn. */
export { SystemBars } from '@capacitor/core';
