import { addLine, askChat, takeMessage } from '../../public-pages/chat.ts';

declare global {
  interface Window {
    sendMessage: () => Promise<void>;
  }
}

/** Several messages may be on their way at once: each answer goes to the line that waits for it. */
window.sendMessage = async () => {
  const field = document.querySelector<HTMLInputElement>('#chatInput');
  const log = document.querySelector<HTMLElement>('#chatMessages');
  const message = field && takeMessage(field);
  if (!message || !log) return;
  addLine(log, 'You', message);
  const answer = addLine(log, 'AI', 'Thinking...');
  try {
    answer(await askChat(window.API_CONFIG.CHATBOT_API_URL, { message }));
  } catch (error) {
    console.error(error);
    answer('Error occurred. Please try again.');
  }
};
