import { dependencies } from './package.json'

const allBut = (...left: string[]) => Object.keys(dependencies).filter((name) => name.includes('capacitor') && !left.includes(name))

export default {
  appId: 'com.morvane.app',
  appName: 'Morvane',
  webDir: 'dist/app',
  // Each phone takes only what the app asks of it there.
  android: { includePlugins: allBut('@capacitor/keyboard', '@capawesome/capacitor-badge', '@capgo/capacitor-social-login') },
  ios: { includePlugins: allBut('@ebarooni/capacitor-calendar', 'capacitor-native-settings') },
  plugins: {
    // The pages are white up to the edges of the screen.
    SystemBars: { insetsHandling: 'native', initialViewportFitValueHint: 'cover', style: 'LIGHT' },
    // While the app is open, it shows notices itself.
    PushNotifications: { presentationOptions: [] },
    // Push messages set the number on the icon of an iPhone; it counts until the app is opened.
    Badge: { autoClear: true },
    SocialLogin: { providers: { apple: true, google: false, facebook: false, twitter: false } },
  },
}
