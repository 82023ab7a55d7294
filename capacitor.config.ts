export default {
  appId: 'com.dovrin.life',
  appName: 'Dovrin',
  webDir: 'dist',
  backgroundColor: '#faf9f0',
  plugins: {
    // pages end above the keyboard, also where they reach behind the phone's own bars
    Keyboard: { resizeOnFullScreen: true },
    LocalNotifications: { smallIcon: 'iconss', iconColor: '#15beae' },
    // the app hides it once its first screen is drawn
    SplashScreen: { launchAutoHide: false, backgroundColor: '#faf9f0' },
  },
}
