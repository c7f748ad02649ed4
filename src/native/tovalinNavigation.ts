/** The shell's plugin for the phone's back button. */
import { type NativeListener, registerNativePlugin } from './bridge';

interface TovalinNavigationPlugin {
  /** While there is a listener, the back button does nothing but call it. */
  addListener(event: 'backButton', callback: () => void): Promise<NativeListener>;
  exitActivity(): Promise<void>;
}

export const TovalinNavigation = registerNativePlugin<TovalinNavigationPlugin>('TovalinNavigation', {});
