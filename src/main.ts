import './ui/framework7'
import { createApp } from 'vue'
import { createPinia } from 'pinia'
import AppShell from './shell/AppShell.vue'

createApp(AppShell).use(createPinia()).mount('#app')
