/*
 * Takes plant records from a form, shows them as cards and hands each to keepPlant, which stores
 * it on this device. The cards come from a list in memory, so they cover this visit and not what
 * was stored before.
 */
import { html, render } from 'lit-html';
import { compressImageToDataURL } from '../../ui/pictures.ts';
import { type DemoPlantRecord, keepPlant, movePhotosToPictureStore, plantPhoto } from './plant.ts';

const added: DemoPlantRecord[] = [];

const form = document.getElementById('plantForm') as HTMLFormElement;

form.addEventListener('submit', async (event) => {
  event.preventDefault();
  // Copies the fields before the reset below empties them; text and photo are read from this copy.
  const given = new FormData(form);
  const text = (name: string) => String(given.get(name) ?? '');
  // A file field left empty still gives a File, of size 0, which is why the size is checked below.
  const photo = given.get('photo') as File;
  // The form is ready for the next piece while the picture is still being read.
  form.reset();
  addPlant({
    plantName: text('plantName'),
    siteName: text('siteName'),
    serialNo: text('serialNo'),
    certName: text('certName'),
    certExpiry: text('certExpiry'),
    defectDesc: text('defectDesc'),
    // A picture that cannot be read must not cost the record.
    photoUrl: photo.size > 0 ? await compressImageToDataURL(photo, 480).catch(() => '') : '',
  });
});

function addPlant(record: DemoPlantRecord) {
  added.push(record);
  // Not waited for, so the card appears at once, with the photo from the record itself.
  void keepPlant(record);
  renderPlants();
}

function renderPlants() {
  const cards = added.map(
    (plant) =>
      html`<li class="bv-card plant">
        ${plantPhoto(plant, 120, 90)}
        <div>
          <p><b>${plant.plantName}</b> (${plant.serialNo})</p>
          <p>Site: ${plant.siteName}</p>
          <p>Certificates: ${plant.certName} (Expiry: ${plant.certExpiry})</p>
          <p>Defects: <span class=${plant.defectDesc ? 'bad' : 'good'}>${plant.defectDesc || 'None reported'}</span></p>
        </div>
      </li>`,
  );
  render(cards, document.getElementById('plantList')!);
}

void movePhotosToPictureStore();
