/*
 * Sets up navigation, weather, profile, card scan, receipts and two stored choices once whenParsed
 * calls setUp. The parts work independently, and the weather is not awaited, so a slow reply holds
 * up none of the others. Only the weather asks a server here; the profile, card and receipt parts
 * answer on the page itself. The language and theme share keepChoice, which ties a select to a
 * stored value.
 */
import { html, render } from 'lit-html';
import { whenParsed } from '../../runtime/page.ts';
import { apiData } from '../../runtime/request.ts';
import { settings } from '../../runtime/settings.ts';
import { readStored, writeStored } from '../../runtime/stored.ts';
import { write } from '../../ui/by-id.ts';
import { tell } from '../../ui/dialogs.ts';
import { fileToDataURL } from '../../ui/pictures.ts';
import { whenSubmitted } from '../../ui/submit.ts';
import { pause } from '../../ui/timing.ts';

/** The script of the older operative pages. Each set-up does nothing where its elements are missing. */

const find = <Found extends HTMLElement = HTMLInputElement>(id: string) => document.getElementById(id) as Found | null;

/**
 * Compares the last part of the path with each link's address: "/operative/jobs" looks for "jobs".
 * A path that ends in a slash gives an empty part, and then no link is marked.
 */
function highlightNavigation() {
  const page = location.pathname.split('/').pop();
  for (const link of document.querySelectorAll<HTMLAnchorElement>('.nav-link')) {
    if (page && link.href.includes(page)) link.classList.add('active');
  }
}

/**
 * Any failure, including a reply without current_weather, ends as "Unavailable", so this promise
 * can be left unawaited.
 */
async function showWeather() {
  if (!find('weather-info')) return;
  try {
    const query = { latitude: 51.5, longitude: -0.12, current_weather: true };
    const reply = await apiData<{ current_weather: { temperature: number; weathercode: number } }>(
      settings.weatherUrl,
      { query, token: null },
    );
    const { temperature, weathercode } = reply.current_weather;
    // Code 0 reads as "Clear" and every other code as "Cloudy": 12.3 with code 3 shows "12.3°C,
    // Cloudy".
    write('weather-info', `${temperature}°C, ${weathercode === 0 ? 'Clear' : 'Cloudy'}`);
  } catch {
    write('weather-info', 'Unavailable');
  }
}

function setUpProfile() {
  const [form, selfie, preview] = [
    find<HTMLFormElement>('profile-form'),
    find('selfie'),
    find<HTMLImageElement>('selfie-preview'),
  ];
  selfie?.addEventListener('change', async () => {
    // Turns the picture into a data URL for the preview. If the choice is cancelled and no file is
    // left, the preview stays as it was.
    if (preview && selfie.files?.[0]) preview.src = await fileToDataURL(selfie.files[0]);
  });
  if (form)
    whenSubmitted(form, () =>
      tell('✅ Profile saved successfully!\nThis is a demonstration: nothing was sent or kept.'),
    );
}

/**
 * Shows the same sample card after a pause, whatever the page holds; no picture is read.
 */
function setUpCardScan() {
  const result = find('scan-result');
  if (!result) return;
  find('scan-btn')?.addEventListener('click', async () => {
    render('Scanning...', result);
    await pause(2000);
    render(
      html`<p>Name: Sample Cardholder</p>
        <p>Card Number: 00000000</p>
        <p>Expiry: 12/2026</p>`,
      result,
    );
  });
}

/**
 * Lists the names of the chosen files. Each submit renders into the same element, so the new list
 * replaces the one before.
 */
function setUpReceipts() {
  const [form, receipts, list] = [find<HTMLFormElement>('receipt-upload'), find('receipts'), find('receipt-list')];
  if (!form || !receipts || !list) return;
  whenSubmitted(form, () =>
    render(
      [...(receipts.files ?? [])].map(({ name }) => html`<li>📎 ${name} (uploaded)</li>`),
      list,
    ),
  );
}

/**
 * The key names both the stored value and the element: "theme" belongs to "theme-select". An empty
 * or missing stored value falls back to the standard one.
 */
function keepChoice(key: string, standard: string, onChange: (value: string) => unknown) {
  const list = find(`${key}-select`);
  if (!list) return;
  list.value = readStored(key) || standard;
  list.addEventListener('change', () => {
    // The value is stored before onChange hears of it.
    writeStored(key, list.value);
    onChange(list.value);
  });
}

function setUp() {
  highlightNavigation();
  void showWeather();
  setUpProfile();
  setUpCardScan();
  setUpReceipts();
  keepChoice('language', 'en', () => tell('🌐 Language updated'));
  // Assigning className replaces all classes of the body, so the theme before does not linger.
  keepChoice('theme', 'light', (theme) => (document.body.className = theme));
}

whenParsed(setUp);
