/*
 * Supplies the community home page's icons and samples. Each entry of `residentServices` yields
 * one file named by its id, so a service added to that list gets its icon without a change here.
 */
import type { Area } from '../../area.ts'
import { residentServices } from '../../world/communityTools.ts'
import { lineIcon } from './lineIcons.ts'

export default {
  title: '社區首頁',
  files: {
    '/communityTools/offer.png': lineIcon('M6 6h6l6.8 6.8-6 6L6 12zM9.4 9.4v.01', '#0a665e'),
    ...Object.fromEntries(
      residentServices.map(({ id, drawing }) => [`/residentServices/${id}.png`, lineIcon(drawing, '#2f3433')]),
    ),
  },
  samples: [
    { title: '社區首頁', address: '/communityMain', as: 'yijun' },
    { title: '社區首頁，有建商', address: '/communityMain', as: 'yating' },
    { title: '社區首頁，Mobbo 的活動', address: '/communityMain', as: 'zhihao', prepare: 'extendMascotCampaign' },
    { title: '還沒開通社區', address: '/communityEmpty', as: 'visitor' },
  ],
} satisfies Area
