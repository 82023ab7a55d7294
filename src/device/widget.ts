import type { PluginListenerHandle } from '@capacitor/core'
import { ownPlugin, worked } from './platform'

export interface WidgetCard {
  ImagePath: string
  CardName: string
  CardId: string | number
  MemberCode: string
}

interface WidgetPlugin {
  Init(): Promise<void>
  SetWidgetData(data: { cards: WidgetCard[] }): Promise<void>
  SetPackageWidgetData(data: { PackageBarcode: string }): Promise<void>
  addListener(name: 'cardChosen', handler: (card: Partial<WidgetCard>) => void): Promise<PluginListenerHandle>
}

const Widget = ownPlugin<WidgetPlugin>('HomeScreenWidget')

/** The app's widget on the phone's home screen: member cards and the barcode that parcels are handed out for. */
export const widget = {
  async init(onCardChosen: (card: Partial<WidgetCard>) => void) {
    await worked(Widget.addListener('cardChosen', onCardChosen))
    return worked(Widget.Init())
  },
  showCards: (cards: WidgetCard[]) => worked(Widget.SetWidgetData({ cards })),
  showPackageBarcode: (PackageBarcode: string) => worked(Widget.SetPackageWidgetData({ PackageBarcode })),
}
