import QuizSection from '../informationStation/quiz/QuizSection.vue'
import AdPic from './sections/AdPic.vue'
import AdText from './sections/AdText.vue'
import BannerTab from './sections/BannerTab.vue'
import CategorySection from './sections/CategorySection.vue'
import CommunityBanners from './sections/CommunityBanners.vue'
import CommunityServices from './sections/CommunityServices.vue'
import MainBoard from './sections/MainBoard.vue'
import ProfessionalHomeServices from './sections/ProfessionalHomeServices.vue'
import SecondaryHomeServices from './sections/SecondaryHomeServices.vue'
import ThemeSection from './sections/ThemeSection.vue'
import TriplesSection from './sections/TriplesSection.vue'
import WishSection from './wishes/WishSection.vue'

/** The sections that rarely stand at the top of the page. Their code loads after the first sections have been drawn. */
export default {
  AdPic,
  AdText,
  BannerTab,
  CategorySection,
  CommunityBanners,
  CommunityServices,
  MainBoard,
  ProfessionalHomeServices,
  QuizSection,
  SecondaryHomeServices,
  ThemeSection,
  TriplesSection,
  WishSection,
}
