import type { Component } from 'vue'
import type { MemberComponent } from '@/backend/serverDriven'
import type laterSections from './laterSections'
import { styleWordOf } from './records'
import BannerSection from './sections/BannerSection.vue'
import CardsSection from './sections/CardsSection.vue'
import FunctionEntrance from './sections/FunctionEntrance.vue'
import WelcomeSection from './sections/WelcomeSection.vue'

interface SectionStyle {
  /** Takes the section's record as its prop `section`. A name stands for one of `laterSections`. */
  component?: Component | keyof typeof laterSections
  /** The layout loads the section's content if its record names a request. */
  lazy?: boolean
  /** The section follows a builder's theme. */
  themed?: boolean
}

const styles = new Map(
  Object.entries<SectionStyle>({
    banner: { component: BannerSection, lazy: true },
    function_entrance: { component: FunctionEntrance },
    main: { component: 'MainBoard', lazy: true },
    rank: { lazy: true },
    rank_flag: { component: CardsSection, lazy: true, themed: true },
    category: { component: 'CategorySection', lazy: true, themed: true },
    ad_pic: { component: 'AdPic', lazy: true },
    ad_text: { component: 'AdText', lazy: true },
    info_1x: { component: CardsSection, lazy: true },
    info_3x: { component: 'TriplesSection', lazy: true },
    theme: { component: 'ThemeSection', lazy: true },
    gathrin: { component: 'WishSection', lazy: true, themed: true },
    quiz: { component: 'QuizSection', lazy: true, themed: true },
    banner_tab: { component: 'BannerTab', lazy: true, themed: true },
    welcome: { component: WelcomeSection },
    banner_scs: { component: 'CommunityBanners', themed: true },
    communityServices: { component: 'CommunityServices', lazy: true, themed: true },
    professionalHomeServices: { component: 'ProfessionalHomeServices', themed: true },
    secondaryHomeServices: { component: 'SecondaryHomeServices' },
    ecommerce: { component: CardsSection, themed: true },
  }),
)

/** How a section is drawn and loaded. A style that this version doesn't know draws nothing. */
export const matchStyle = (section: MemberComponent): SectionStyle => styles.get(styleWordOf(section)) ?? {}
