/** The way to the Android shell; the rest of the program knows the library behind it by these names only. */
export { Capacitor as nativePlatform, registerPlugin as registerNativePlugin } from '@capacitor/core';
