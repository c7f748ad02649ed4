/**
 * The way to the Android shell; the rest of the program knows the library behind it by these names only. Loading
 * the library also registers the shell's plugin `SystemBars`, which nothing else has to call.
 */
export {
  Capacitor as nativePlatform,
  type PluginListenerHandle as NativeListener,
  registerPlugin as registerNativePlugin,
} from '@capacitor/core';
