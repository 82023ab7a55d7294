import { existsSync, readFileSync } from 'node:fs'

const { dependencies } = JSON.parse(readFileSync('package.json', 'utf8')) as { dependencies: Record<string, string> }
const isFirebase = (name: string) => name.startsWith('@capacitor-firebase/')
const firebasePlugins = Object.keys(dependencies).filter(isFirebase)

/** Without the publisher's Firebase file, Firebase's plugins would end the app at its start. */
const pluginsWith = (firebaseFile: string) =>
  Object.keys(dependencies).filter((name) => !isFirebase(name) || existsSync(firebaseFile))

export default {
  appId: 'com.dovrin.life',
  appName: 'Dovrin',
  webDir: 'dist',
  backgroundColor: '#faf9f0',
  android: { includePlugins: pluginsWith('android/app/google-services.json') },
  ios: { includePlugins: pluginsWith('ios/App/App/GoogleService-Info.plist') },
  plugins: {
    AppShortcuts: {
      shortcuts: [
        { id: 'barcode', title: '使用條碼' },
        { id: 'bill', title: '繳交管理費' },
        { id: 'memberCards', title: '使用會員卡' },
        { id: 'zoduzavo', title: '使用生活便利通' },
      ],
    },
    // the app shows its own notice
    FirebaseMessaging: { presentationOptions: [] },
    // pages end above the keyboard, also where they reach behind the phone's own bars
    Keyboard: { resizeOnFullScreen: true },
    LocalNotifications: { smallIcon: 'iconss', iconColor: '#15beae' },
    SocialLogin: { providers: { google: true, facebook: true, apple: false, twitter: false } },
    // the app hides it once its first screen is drawn
    SplashScreen: { launchAutoHide: false, backgroundColor: '#faf9f0' },
  },
  experimental: {
    // Swift would mix up Firebase's plugins, whose folders are named like Google's packages.
    ios: { spm: { packageOptions: Object.fromEntries(firebasePlugins.map((name) => [name, { symlink: true }])) } },
  },
}
