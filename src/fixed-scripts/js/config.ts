/*
 * Puts the chat address on window.API_CONFIG, where sendMessage in chatbot.ts reads it at each
 * call.
 */
import { chatAddress } from '../../public-pages/chat.ts';
import { settings } from '../../runtime/settings.ts';

declare global {
  interface Window {
    API_CONFIG: { CHATBOT_API_URL: string };
  }
}

window.API_CONFIG = { CHATBOT_API_URL: chatAddress(settings.chatUrl) };
