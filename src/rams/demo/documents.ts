import { html } from 'lit-html';
import { join } from 'lit-html/directives/join.js';
import {
  type Answers,
  buildChecks,
  buildDrainageHazards,
  buildDrainageMethod,
  type DemoSite,
  draftVersion,
  today,
  type TemplateTexts,
} from './rules.ts';

/** The three documents of the demonstration. They are stored and downloaded, so they use no classes. */

const lineBreak = html`<br />`;
const lines = (text: string) => join(text.split('\n'), lineBreak);
const paragraph = (text: string) => html`<p>${lines(text)}</p>`;
const bullets = (...items: unknown[]) =>
  html`<ul>
    ${items.map((item) => html`<li>${item}</li>`)}
  </ul>`;
const led = (lead: string, text: unknown) => html`<b>${lead}</b> ${text}`;
const facts = (named: Record<string, string>, between: unknown = ' | ') =>
  html`<p>
    ${join(
      Object.entries(named).map(([name, value]) => led(`${name}:`, value)),
      between,
    )}
  </p>`;
const sections = (named: Record<string, unknown>) =>
  Object.entries(named).map(
    ([heading, content]) =>
      html`<h3>${heading}</h3>
        ${content}`,
  );

export const ramsDocument = (site: DemoSite, reference: string, answers: Answers, templates: TemplateTexts) =>
  html`<h2>${site.name} - RAMS</h2>
    ${facts({ Reference: reference, Version: draftVersion, Date: today() })}
    ${facts({ Client: site.client, Location: site.location, Environment: answers.environment })}
    ${sections({
      '1. Scope of Works': paragraph(
        `${answers.workType}. The works include set-out, excavation, pipe installation, connections, testing, reinstatement and the associated traffic management or segregation.`,
      ),
      '2. Key Constraints (AI + Site Manager Input)': bullets(
        ...Object.entries({
          'Excavation depth': `${answers.depth} mm`,
          'Services status': answers.services,
          'Traffic management': answers.traffic,
          'Lifting required': answers.lifting,
          'Confined space': answers.confined,
          'Concrete works': answers.concrete,
        }).map(([question, answer]) => html`${question}: <b>${answer}</b>`),
        html`Additional constraints: ${lines(answers.constraints)}`,
      ),
      '3. Roles & Responsibilities': bullets(
        led('Supervisor:', 'the competent person, who briefs the RAMS, checks permits and coordinates interfaces.'),
        led('Operatives:', 'follow the RAMS, stop work if it is unsafe and keep to exclusion zones.'),
        led('Plant operator:', 'CPCS or NPORS competent, carries out daily checks and uses a banksman where required.'),
      ),
      '4. PPE Requirements': paragraph(templates.ppe),
      '5. Plant / Tools': paragraph(templates.plant),
      '6. Risk Assessment (Hazards & Controls)': bullets(
        ...buildDrainageHazards(answers).map(([hazard, controls]) => html`<b>${hazard}</b><br />${controls}`),
      ),
      '7. Method Statement (Sequence of Works)': html`<ol>
        ${buildDrainageMethod(answers).map((step) => html`<li>${step}</li>`)}
      </ol>`,
      '8. Inspections / Permits / Records': bullets(...buildChecks(answers)),
      '9. Emergency Arrangements': paragraph(templates.emergency),
      '10. Briefing & Sign-Off': paragraph(
        'All operatives are briefed and sign to confirm their understanding; a toolbox talk is required for changes, near misses or revised hazards.',
      ),
    })}`;

export const addendumDocument = (change: Record<'base' | 'date' | 'reason' | 'description', string>) =>
  html`<h2>Addendum to RAMS</h2>
    ${facts({ 'Base document': change.base })} ${facts({ 'Addendum date': change.date, Reason: change.reason })}
    ${sections({
      'Change Description': paragraph(change.description),
      'AI-Identified Impacts': bullets(
        'Update the risk controls for the change.',
        'Issue a revised briefing and collect a new sign-on sheet.',
        'Upload revised drawings and mark superseded files.',
        'Update the CPP if interfaces or arrangements change.',
      ),
      'Revised Hazards / Controls': bullets(
        led(
          'Services / excavation / collapse risk:',
          'confirm the revised depth, support, permits to dig and inspection regime.',
        ),
        led(
          'TM / public interface:',
          'review the TM plan, update signage, brief operatives and carry out daily checks.',
        ),
        led('Plant / lifting:', 'update the lift plan if applicable and use a competent team.'),
      ),
      'Briefing & Sign-Off': paragraph(
        'Everyone is re-briefed on this addendum and signs to confirm their understanding.',
      ),
    })}`;

export const cppDocument = (
  site: DemoSite,
  plan: Record<'contractor' | 'start' | 'notes', string>,
  risks: readonly string[],
) =>
  html`<h2>Construction Phase Plan (CPP)</h2>
    ${facts({ Project: site.name, Client: site.client, 'Principal Contractor': plan.contractor, 'Start date': plan.start }, lineBreak)}
    ${sections({
      '1. Project Description': paragraph(
        'The works are delivered per the contract files, drawings and specifications.',
      ),
      '2. Management & Responsibilities': bullets(
        led('Site manager:', 'implements this plan and coordinates the works.'),
        led('Supervisors:', 'brief the RAMS, control permits and carry out daily checks.'),
        led('Operatives and subcontractors:', 'follow the site rules and report hazards.'),
      ),
      '3. Site Rules, Access, Welfare': bullets(
        'Everybody is inducted before starting work.',
        'Welfare facilities are provided and maintained.',
        'Plant and pedestrians are segregated.',
      ),
      '4. Key Risks (AI + Vault)': bullets(...risks),
      '5. Emergency Arrangements': paragraph(
        'Emergency contacts, first aid, the nearest A&E, the muster point, fire arrangements and spill response are displayed on site.',
      ),
      '6. Monitoring & Review': paragraph(
        'The works are monitored by inspections, audits and toolbox talks, with change control by RAMS addenda.',
      ),
      '7. Notes / Project Specific': paragraph(plan.notes),
    })}`;
