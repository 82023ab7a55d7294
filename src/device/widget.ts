/*
 * Hands member cards and a parcel barcode to the home screen widget's plugin, and reports the card
 * chosen there to the app.
 */
import type { PluginListenerHandle } from '@capacitor/core'
import { ownPlugin, succeeded } from './platform'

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

/** The home screen widget: member cards and the barcode for collecting parcels. */
export const widget = {
  // The card may lack some of its fields, so the handler has to check those it uses.
  async init(onCardChosen: (card: Partial<WidgetCard>) => void) {
    // Listens before Init, so that a choice reported during Init already finds its handler.
    await succeeded(Widget.addListener('cardChosen', onCardChosen))
    return succeeded(Widget.Init())
  },
  showCards: (cards: WidgetCard[]) => succeeded(Widget.SetWidgetData({ cards })),
  showPackageBarcode: (PackageBarcode: string) => succeeded(Widget.SetPackageWidgetData({ PackageBarcode })),
}
