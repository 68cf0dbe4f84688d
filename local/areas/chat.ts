import { area, forAnyone } from '../area.ts';

/** Stands in for the chat services, which are no part of the backend. */
const answer = forAnyone(({ body }) => ({
  response: `The assistant is not connected on this installation. Your message was: ${body.message}`,
}));

export default area({
  routes: { 'POST /chat-service/chat': answer, 'POST /registration-chat-service/chat': answer },
});
