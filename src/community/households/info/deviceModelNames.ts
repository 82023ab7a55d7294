/**
 * Turns the hardware identifier of an Apple device, such as iPhone12,8, into the name it is sold
 * under, here iPhone SE 2nd Gen. The table is plain text with one entry per line; it is parsed
 * once into a map when the module loads, and convertRealDevice reads only that map. A lookup has
 * three outcomes: a listed identifier gives its name, an unlisted one such as Pixel 9 comes back
 * unchanged, and an empty, null or undefined model gives a dash. Adding a model takes one more
 * line, with a colon and exactly one space between identifier and name.
 */
const source = `
i386: iPhone Simulator
x86_64: iPhone Simulator
arm64: iPhone Simulator
iPhone1,1: iPhone
iPhone1,2: iPhone 3G
iPhone2,1: iPhone 3GS
iPhone3,1: iPhone 4
iPhone3,2: iPhone 4 GSM Rev A
iPhone3,3: iPhone 4 CDMA
iPhone4,1: iPhone 4S
iPhone5,1: iPhone 5 (GSM)
iPhone5,2: iPhone 5 (GSM+CDMA)
iPhone5,3: iPhone 5C (GSM)
iPhone5,4: iPhone 5C (Global)
iPhone6,1: iPhone 5S (GSM)
iPhone6,2: iPhone 5S (Global)
iPhone7,1: iPhone 6 Plus
iPhone7,2: iPhone 6
iPhone8,1: iPhone 6s
iPhone8,2: iPhone 6s Plus
iPhone8,4: iPhone SE
iPhone9,1: iPhone 7
iPhone9,2: iPhone 7 Plus
iPhone9,3: iPhone 7
iPhone9,4: iPhone 7 Plus
iPhone10,1: iPhone 8
iPhone10,2: iPhone 8 Plus
iPhone10,3: iPhone X Global
iPhone10,4: iPhone 8
iPhone10,5: iPhone 8 Plus
iPhone10,6: iPhone X GSM
iPhone11,2: iPhone XS
iPhone11,4: iPhone XS Max
iPhone11,6: iPhone XS Max Global
iPhone11,8: iPhone XR
iPhone12,1: iPhone 11
iPhone12,3: iPhone 11 Pro
iPhone12,5: iPhone 11 Pro Max
iPhone12,8: iPhone SE 2nd Gen
iPhone13,1: iPhone 12 mini
iPhone13,2: iPhone 12
iPhone13,3: iPhone 12 Pro
iPhone13,4: iPhone 12 Pro Max
iPhone14,2: iPhone 13 Pro
iPhone14,3: iPhone 13 Pro Max
iPhone14,4: iPhone 13 mini
iPhone14,5: iPhone 13
iPhone14,6: iPhone SE 3rd Gen
iPhone14,7: iPhone 14
iPhone14,8: iPhone 14 Plus
iPhone15,2: iPhone 14 Pro
iPhone15,3: iPhone 14 Pro Max
iPhone15,4: iPhone 15
iPhone15,5: iPhone 15 Plus
iPhone16,1: iPhone 15 Pro
iPhone16,2: iPhone 15 Pro Max
iPhone17,1: iPhone 16 Pro
iPhone17,2: iPhone 16 Pro Max
iPhone17,3: iPhone 16
iPhone17,4: iPhone 16 Plus
iPhone17,5: iPhone 16e
iPhone18,1: iPhone 17 Pro
iPhone18,2: iPhone 17 Pro Max
iPhone18,3: iPhone 17
iPhone18,4: iPhone Air
iPod1,1: 1st Gen iPod
iPod2,1: 2nd Gen iPod
iPod3,1: 3rd Gen iPod
iPod4,1: 4th Gen iPod
iPod5,1: 5th Gen iPod
iPod7,1: 6th Gen iPod
iPod9,1: 7th Gen iPod
iPad1,1: iPad
iPad1,2: iPad 3G
iPad2,1: iPad 2 (WiFi)
iPad2,2: iPad 2 (GSM)
iPad2,3: iPad 2 (CDMA)
iPad2,4: iPad 2 (WiFi)
iPad2,5: iPad mini
iPad2,6: iPad mini (GSM)
iPad2,7: iPad mini (CDMA)
iPad3,1: iPad 3rd Gen (WiFi)
iPad3,2: iPad 3rd Gen (CDMA)
iPad3,3: iPad 3rd Gen (GSM)
iPad3,4: iPad 4th Gen (WiFi)
iPad3,5: iPad 4th Gen (GSM)
iPad3,6: iPad 4th Gen (CDMA)
iPad4,1: iPad Air (WiFi)
iPad4,2: iPad Air (WiFi+Cellular)
iPad4,3: iPad Air (China)
iPad4,4: iPad mini 2 (WiFi)
iPad4,5: iPad mini 2 (WiFi+Cellular)
iPad4,6: iPad mini 2 (China)
iPad4,7: iPad mini 3 (WiFi)
iPad4,8: iPad mini 3 (WiFi+Cellular)
iPad4,9: iPad mini 3 (China)
iPad5,1: iPad mini 4 (WiFi)
iPad5,2: iPad mini 4 (WiFi+Cellular)
iPad5,3: iPad Air 2 (WiFi)
iPad5,4: iPad Air 2 (WiFi+Cellular)
iPad6,3: iPad Pro 9.7 inch (WiFi)
iPad6,4: iPad Pro 9.7 inch (WiFi+Cellular)
iPad6,7: iPad Pro 12.9 inch (WiFi)
iPad6,8: iPad Pro 12.9 inch (WiFi+Cellular)
iPad6,11: iPad 5th Gen (WiFi)
iPad6,12: iPad 5th Gen (WiFi+Cellular)
iPad7,1: iPad Pro 12.9 inch 2nd Gen (WiFi)
iPad7,2: iPad Pro 12.9 inch 2nd Gen (WiFi+Cellular)
iPad7,3: iPad Pro 10.5 inch (WiFi)
iPad7,4: iPad Pro 10.5 inch (WiFi+Cellular)
iPad7,5: iPad 6th Gen (WiFi)
iPad7,6: iPad 6th Gen (WiFi+Cellular)
iPad7,11: iPad 7th Gen (WiFi)
iPad7,12: iPad 7th Gen (WiFi+Cellular)
iPad8,1: iPad Pro 11 inch 3rd Gen (WiFi)
iPad8,2: iPad Pro 11 inch 3rd Gen (WiFi)
iPad8,3: iPad Pro 11 inch 3rd Gen (WiFi+Cellular)
iPad8,4: iPad Pro 11 inch 3rd Gen (WiFi+Cellular)
iPad8,5: iPad Pro 12.9 inch 3rd Gen (WiFi)
iPad8,6: iPad Pro 12.9 inch 3rd Gen (WiFi)
iPad8,7: iPad Pro 12.9 inch 3rd Gen (WiFi+Cellular)
iPad8,8: iPad Pro 12.9 inch 3rd Gen (WiFi+Cellular)
iPad8,9: iPad Pro 11 inch 4th Gen (WiFi)
iPad8,10: iPad Pro 11 inch 4th Gen (WiFi+Cellular)
iPad8,11: iPad Pro 12.9 inch 4th Gen (WiFi)
iPad8,12: iPad Pro 12.9 inch 4th Gen (WiFi+Cellular)
iPad11,1: iPad mini 5th Gen (WiFi)
iPad11,2: iPad mini 5th Gen (WiFi+Cellular)
iPad11,3: iPad Air 3rd Gen (WiFi)
iPad11,4: iPad Air 3rd Gen (WiFi+Cellular)
iPad11,6: iPad 8th Gen (WiFi)
iPad11,7: iPad 8th Gen (WiFi+Cellular)
iPad12,1: iPad 9th Gen (WiFi)
iPad12,2: iPad 9th Gen (WiFi+Cellular)
iPad13,1: iPad Air 4th Gen (WiFi)
iPad13,2: iPad Air 4th Gen (WiFi+Cellular)
iPad13,4: iPad Pro 11 inch 5th Gen
iPad13,5: iPad Pro 11 inch 5th Gen
iPad13,6: iPad Pro 11 inch 5th Gen
iPad13,7: iPad Pro 11 inch 5th Gen
iPad13,8: iPad Pro 12.9 inch 5th Gen
iPad13,9: iPad Pro 12.9 inch 5th Gen
iPad13,10: iPad Pro 12.9 inch 5th Gen
iPad13,11: iPad Pro 12.9 inch 5th Gen
iPad13,16: iPad Air 5th Gen (WiFi)
iPad13,17: iPad Air 5th Gen (WiFi+Cellular)
iPad13,18: iPad 10th Gen (WiFi)
iPad13,19: iPad 10th Gen (WiFi+Cellular)
iPad14,1: iPad mini 6th Gen (WiFi)
iPad14,2: iPad mini 6th Gen (WiFi+Cellular)
iPad14,3: iPad Pro 11 inch 6th Gen (WiFi)
iPad14,4: iPad Pro 11 inch 6th Gen (WiFi+Cellular)
iPad14,5: iPad Pro 12.9 inch 6th Gen (WiFi)
iPad14,6: iPad Pro 12.9 inch 6th Gen (WiFi+Cellular)
iPad14,8: iPad Air 11 inch 6th Gen (WiFi)
iPad14,9: iPad Air 11 inch 6th Gen (WiFi+Cellular)
iPad14,10: iPad Air 13 inch 6th Gen (WiFi)
iPad14,11: iPad Air 13 inch 6th Gen (WiFi+Cellular)
iPad15,3: iPad Air 11 inch 7th Gen (WiFi)
iPad15,4: iPad Air 11 inch 7th Gen (WiFi+Cellular)
iPad15,5: iPad Air 13 inch 7th Gen (WiFi)
iPad15,6: iPad Air 13 inch 7th Gen (WiFi+Cellular)
iPad15,7: iPad 11th Gen (WiFi)
iPad15,8: iPad 11th Gen (WiFi+Cellular)
iPad16,1: iPad mini 7th Gen (WiFi)
iPad16,2: iPad mini 7th Gen (WiFi+Cellular)
iPad16,3: iPad Pro 11 inch 7th Gen (WiFi)
iPad16,4: iPad Pro 11 inch 7th Gen (WiFi+Cellular)
iPad16,5: iPad Pro 12.9 inch 7th Gen (WiFi)
iPad16,6: iPad Pro 12.9 inch 7th Gen (WiFi+Cellular)
`

/**
 * The trim drops the line breaks just inside the backticks, which would otherwise become entries
 * with an empty key. A line is split at colon plus space, so "iPhone17,3: iPhone 16" gives the key
 * iPhone17,3 and the value iPhone 16; the comma does no harm. The cast promises two parts, which
 * holds only while no name contains that separator, as a third part would be dropped. If an
 * identifier is listed twice, the later line wins. A Map, unlike a plain object, has no inherited
 * keys, so a model called "constructor" is not found and is shown as it is.
 */
const deviceModelNames = new Map(
  source
    .trim()
    .split('\n')
    .map((line) => line.split(': ') as [identifier: string, name: string]),
)

/** The marketing name of an Apple model identifier. Other models are readable as they are. */
export const convertRealDevice = (model?: string | null) => (model ? (deviceModelNames.get(model) ?? model) : '-')
