import { settings } from '../../runtime/settings.ts';

declare global {
  interface Window {
    API_CONFIG: { CHATBOT_API_URL: string };
  }
}

window.API_CONFIG = { CHATBOT_API_URL: new URL(settings.chatUrl, location.origin).href };
