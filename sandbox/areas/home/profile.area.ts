import type { Area } from '../../area.ts'
import { site } from '../../site.ts'

export default {
  title: '個人',
  hosts: { health: site(`${import.meta.dirname}/health.html`, '健康量測') },
  routes: {
    core: [
      {
        method: 'GET',
        path: '/v3/Account/HealthyMeasurement',
        scheme: 'CommunityUserToken',
        answer: ({ member, header }) => ({
          HealthyMeasurementUrl: `http://${header('host')}/hosts/health/?height=${member.height ?? 0}`,
        }),
      },
    ],
  },
  samples: [
    { title: '個人', address: '/setting/profile', as: 'yijun' },
    { title: '個人，還沒升級', address: '/setting/profile', as: 'meiling' },
    { title: '個人，訪客', address: '/setting/profile', as: 'visitor' },
  ],
} satisfies Area
