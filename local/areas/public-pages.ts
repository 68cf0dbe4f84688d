/*
 * Answers the public pages' chats with a fixed reply, passes contact messages on to the
 * administrators and stores the errors that browsers report.
 */
import { asText } from '../../src/runtime/text.ts';
import { area, forAnyone, refuse } from '../area.ts';
import { platformKind } from '../store.ts';

const cannedReply = {
  response: 'This demonstration has no assistant behind its chat. Please use the contact page to reach a person.',
};

export const clientErrors = platformKind<Record<string, string>>('client-errors');

export default area({
  routes: {
    'POST /chat-service/chat': forAnyone(() => cannedReply),
    'POST /registration-chat-service/chat': forAnyone(() => cannedReply),
    'POST /api/send-admin-message': forAnyone(({ body, send }) => {
      const { name, email, subject, message } = body;
      // A field that asText turns into an empty string counts as missing. One such field is enough
      // to refuse the message, so nothing incomplete is sent.
      if (![name, email, subject, message].every((field) => asText(field))) {
        throw refuse(400, 'Name, e-mail, subject and message are needed');
      }
      send('the administrators', `${subject}\nFrom ${name} <${email}>\n${message}`);
    }),
    'POST /api/health/log-error': forAnyone(({ store, body }) => {
      clientErrors(store).add(body);
    }),
  },
});
