/*
 * Holds the hub's requests as a table with one entry per button: what must be filled in, where the
 * request goes, how its body is built and what happens to the reply. The bodies read the page only
 * when they are called, and most wait for a picture as well. The reply then goes to the output,
 * the review or a message. The chosen template is shared state that lives with the template list.
 */
import { input, typed } from '../../ui/by-id.ts';
import { tell } from '../../ui/dialogs.ts';
import type { AiReply } from '../requests.ts';
import { displayMarkup, displayOutput, displayReview, outputText } from './output.ts';
import { imageData, pickedFile } from './pictures.ts';
import { loadTemplateList, selectedTemplateId } from './templates.ts';

/** Everything that the hub can ask for, by the id of its button. One runner works them all. */

export interface HubAction {
  /** What must be there first, what is said when it is not, and the field to lead to. */
  needs?: readonly [isThere: () => unknown, otherwise: string, field?: string];
  busy: string;
  path: string;
  /**
   * Can be a promise, where a picture is read first, or FormData, where a file may go along; await
   * it before use.
   */
  body(): Promise<object> | object;
  /** The backend stores or sends something for it, so that a repeat is not harmless. */
  leavesTrace?(): boolean;
  /** Shows what the backend has, after an answer was lost. */
  lookUp?(): unknown;
  failure: string;
  /** `sent` is the body as it went: the form may have changed since. */
  show(reply: AiReply, sent: Record<string, unknown>): unknown;
}

/**
 * The id serves as the field to test and as the one to lead to. Without as const this would be a
 * plain array, which does not fit the tuple that needs asks for.
 */
const filled = (id: string, otherwise: string) => [() => typed(id), otherwise, id] as const;
/**
 * Learning a template and loading the list both use this, so an empty field means the same company
 * to both.
 */
const companyId = () => typed('companyId') || 'default';

/**
 * Edits and addenda go to the same path; only the field in change tells them apart.
 */
const documentChange = (change: object) => ({
  original_html: typed('originalHtml'),
  ...change,
  editor_name: typed('editorName') || 'Unknown',
});

/**
 * The keys are plain strings to the compiler, so a button renamed in the page must be renamed here
 * by hand.
 */
export const actions: Record<string, HubAction> = {
  toolboxButton: {
    needs: [() => pickedFile('toolbox'), 'Please upload an image first'],
    busy: '🔄 AI Analyzing Image...',
    path: '/api/toolbox/ai-vision-generate',
    // The picture is awaited first, so the fields after it are read as they stand once it is
    // ready.
    body: async () => ({
      image_data: await imageData('toolbox'),
      risk_explanation: typed('context'),
      card_type: typed('cardType'),
      trade_type: typed('tradeType'),
      site_address: typed('siteAddress'),
      postcode: typed('postcode'),
      company_id: companyId(),
      site_id: typed('siteId') || 'default',
      save_to_iso: input('saveToIso').checked,
    }),
    // Depends on the same checkbox as save_to_iso: without it, a repeat counts as harmless.
    leavesTrace: () => input('saveToIso').checked,
    failure: 'Failed to generate. Check console.',
    // The card type comes from the body as sent, so choosing another card during the wait does not
    // affect this reply.
    show: (reply, { card_type }) => displayOutput(reply, 'Toolbox Talk', String(card_type)),
  },
  ramsButton: {
    needs: filled('activity', 'Please describe the activity/scope of works'),
    busy: '🔄 Generating Full RAMS...',
    path: '/api/toolbox/generate-professional',
    // Three fields become one text with blank lines between them. Only the activity is required,
    // so an empty sequence or hazards field leaves its bare label. The template is read after the
    // wait for the picture, and the import is live, so the choice at that moment counts.
    body: async () => ({
      topic: 'Full RAMS Document',
      risk_explanation: `Activity: ${typed('activity')}\n\nSequence: ${typed('sequence')}\n\nHazards: ${typed('hazards')}`,
      card_type: 'yellow',
      trade_type: typed('tradeType'),
      site_name: '',
      company_name: '',
      image_data: await imageData('rams'),
      template_id: selectedTemplateId,
    }),
    failure: 'Failed to generate RAMS',
    show: (reply) => displayOutput(reply, 'RAMS Document'),
  },
  reviewButton: {
    needs: [
      () => typed('reviewText') || pickedFile('review'),
      'Please provide RAMS content or upload an image',
      'reviewText',
    ],
    busy: '🔄 AI Reviewing Document...',
    path: '/api/rams/review-document',
    // Either the text or a picture is enough, so rams_content is empty when only a picture was
    // picked.
    body: async () => ({
      rams_content: typed('reviewText'),
      image_data: await imageData('review'),
      trade_type: typed('tradeType'),
    }),
    failure: 'Failed to review RAMS',
    show: displayReview,
  },
  briefingButton: {
    needs: filled('task', 'Please describe the task/activity'),
    busy: '🔄 Generating Briefing...',
    path: '/api/safety/generate-briefing',
    // What goes out as activity is the task field here, not the activity field of the RAMS form.
    body: async () => ({
      activity: typed('task'),
      trade_type: typed('tradeType'),
      duration: typed('duration'),
      team_size: typed('teamSize'),
      location: typed('location'),
      image_data: await imageData('briefing'),
    }),
    failure: 'Failed to generate briefing',
    show: (reply) => displayOutput(reply, 'Safety Briefing'),
  },
  learnButton: {
    needs: [
      () => typed('templateText') || pickedFile('template'),
      'Please provide RAMS text or upload an image',
      'templateText',
    ],
    busy: '🔄 Learning Template Style...',
    path: '/api/rams/learn-template',
    // A picked file wins: the typed text is then left out, even if there is some. FormData can
    // carry the file itself, which JSON cannot.
    body() {
      const [form, file] = [new FormData(), pickedFile('template')];
      form.append('company_id', companyId());
      form.append('template_name', typed('templateName') || 'Company Template');
      if (file) form.append('file', file);
      else form.append('rams_text', typed('templateText'));
      return form;
    },
    leavesTrace: () => true,
    // If the template was stored although the answer got lost, the reloaded list can show it
    // before anybody learns it again.
    lookUp: () => loadTemplateList(companyId()),
    failure: 'Failed to learn template. Check console.',
    // Neither call is awaited, so the list reloads without waiting for the message to be closed.
    // It is the list of the company that the field names now.
    show({ template_id }) {
      void tell(`✅ Template learned successfully!\n\nTemplate ID: ${template_id}`);
      void loadTemplateList(companyId());
    },
  },
  editButton: {
    needs: filled('instructions', 'Please provide edit instructions'),
    busy: '🔄 AI Editing...',
    path: '/api/rams/edit-document',
    body: () => documentChange({ edit_instructions: typed('instructions') }),
    failure: 'Failed to edit document. Check console.',
    show: (reply) => displayMarkup(reply, 'Edited Document'),
  },
  addendumButton: {
    needs: filled('addendum', 'Please provide addendum text'),
    busy: '🔄 Adding...',
    path: '/api/rams/edit-document',
    body: () => documentChange({ addendum_text: typed('addendum') }),
    failure: 'Failed to add addendum. Check console.',
    show: (reply) => displayMarkup(reply, 'Document with Addendum'),
  },
  // Card, context and photo are the toolbox mode's, whichever mode made the document.
  sendButton: {
    busy: '📤 Sending...',
    path: '/api/toolbox/send',
    // The three texts are taken before the wait for the picture, so a change made meanwhile does
    // not go out.
    body: async () => ({
      card_type: typed('cardType'),
      risk_explanation: input('context').value,
      talk_text: outputText(),
      image_data: await imageData('toolbox'),
    }),
    // A repeat would ask the backend to send the document once more.
    leavesTrace: () => true,
    failure: '❌ Error sending document.',
    show: ({ message }) => void tell(message || '✅ Document sent to all operatives!'),
  },
};
