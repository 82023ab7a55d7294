/*
 * Captioned sample pictures, one with markup in its caption that is meant to appear as text. The
 * no-inline suffix makes Vite serve files instead of data addresses.
 */
import garden from './garden.svg?no-inline'
import lounge from './lounge.svg?no-inline'
import pool from './pool.svg?no-inline'

export const samplePhotos = [
  { address: garden, caption: '中庭花園：每週二上午修剪' },
  { address: pool, caption: '游泳池：水溫 <b>27°C</b>（說明只當作文字）' },
  { address: lounge, caption: '交誼廳：可預約至 22:00' },
]
