export interface ScannedCode {
  text: string
  /** The symbology as the Barcode Detection API names it: "qr_code", "code_39", "ean_13" and so on. */
  format: string
}

interface Scanner {
  /** Freezes the preview and stops reading codes. */
  pause(): void
  resume(): void
}

export type ScannerStart = { outcome: 'started'; scanner: Scanner } | { outcome: 'denied' | 'noCamera' | 'failed' }

const timeBetweenFrames = 120

function failureOf(error: unknown): ScannerStart {
  const name = error instanceof DOMException ? error.name : ''
  if (name === 'NotAllowedError') return { outcome: 'denied' }
  return { outcome: name === 'NotFoundError' ? 'noCamera' : 'failed' }
}

/** Several codes can be in view: an e-invoice has two QR codes and a barcode. */
function nearestToCentre<Code extends { boundingBox: DOMRectReadOnly }>(codes: Code[], video: HTMLVideoElement) {
  const distance = ({ boundingBox: { x, y, width, height } }: Code) =>
    Math.hypot(x + (width - video.videoWidth) / 2, y + (height - video.videoHeight) / 2)
  return codes.sort((one, other) => distance(one) - distance(other))[0]
}

interface Listeners {
  /** Codes with other texts are skipped, as if they weren't in view. */
  accepts?: (text: string) => boolean
  /** Called for every frame that holds a code. */
  onRead: (code: ScannedCode) => void
  /** The camera was unplugged, taken by another app, or its permission was withdrawn. */
  onLost: () => void
}

/** Shows the rear camera in `video`. Aborting `signal` turns the camera off, also while it is still starting. */
export async function startScanner(
  video: HTMLVideoElement,
  { accepts = Boolean, onRead, onLost }: Listeners,
  signal: AbortSignal,
): Promise<ScannerStart> {
  // Browsers offer no camera to pages without HTTPS.
  if (!('mediaDevices' in navigator)) return { outcome: 'noCamera' }
  let stream: MediaStream | undefined
  let isPaused = false
  const turnOff = () => stream?.getTracks().forEach((track) => track.stop())
  const isReading = () => !isPaused && !signal.aborted
  signal.addEventListener('abort', turnOff)

  try {
    stream = await navigator.mediaDevices.getUserMedia({
      video: { facingMode: 'environment', width: { ideal: 1280 }, height: { ideal: 720 } },
    })
    if (signal.aborted) throw new Error('The scanner was closed')
    stream.getTracks().forEach((track) => track.addEventListener('ended', onLost, { signal }))
    video.srcObject = stream
    const [decoder] = await Promise.all([import('./decoder').then((module) => module.loadDecoder()), video.play()])

    const readFrame = async () => {
      if (signal.aborted) return
      const inView = isReading() ? await decoder.detect(video).catch(() => []) : []
      const wanted = inView.filter(({ rawValue }) => accepts(rawValue))
      const code = nearestToCentre(wanted, video)
      setTimeout(() => void readFrame(), timeBetweenFrames)
      if (code && isReading()) onRead({ text: code.rawValue, format: code.format })
    }
    setTimeout(() => void readFrame())
  } catch (error) {
    turnOff()
    return failureOf(error)
  }

  return {
    outcome: 'started',
    scanner: {
      pause() {
        isPaused = true
        video.pause()
      },
      resume() {
        // Wait for a new frame, or the frozen one would be read again.
        void video.play().catch(() => {})
        video.addEventListener('timeupdate', () => (isPaused = video.paused), { once: true })
      },
    },
  }
}
