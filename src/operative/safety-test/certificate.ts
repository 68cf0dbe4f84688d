import { jsPDF } from 'jspdf';
import { NO_INDUSTRY_CARD, QUESTIONS_IN_A_TEST } from './records.ts';

export interface Certified {
  name: string;
  occupation: string;
  number: string;
  score: number;
  passedOn: string;
  validUntil: string;
}

/** In millimetres: A4 on its side. */
const [width, height] = [297, 210];
const pixelsPerMillimetre = 7;

/** Drawn as a picture: a PDF's own fonts would garble a Polish or a Bulgarian name. */
export function saveCertificate(card: Certified, photo: HTMLImageElement) {
  const canvas = Object.assign(document.createElement('canvas'), {
    width: width * pixelsPerMillimetre,
    height: height * pixelsPerMillimetre,
  });
  const paper = canvas.getContext('2d')!;
  paper.scale(pixelsPerMillimetre, pixelsPerMillimetre);
  Object.assign(paper, { fillStyle: '#fff', strokeStyle: '#ff7a00', lineWidth: 2, textAlign: 'center' });
  paper.fillRect(0, 0, width, height);
  paper.strokeRect(12, 12, width - 24, height - 24);
  const line = (text: string, top: number, size: number, weight = 400) => {
    Object.assign(paper, { fillStyle: '#17202e', font: `${weight} ${size}px system-ui, sans-serif` });
    paper.fillText(text, width / 2, top, width - 50);
  };
  line('Brontavel Health & Safety Test', 38, 11, 700);
  if (photo.naturalWidth > 0) {
    const photoWidth = (48 * photo.naturalWidth) / photo.naturalHeight;
    paper.drawImage(photo, (width - photoWidth) / 2, 50, photoWidth, 48);
  }
  line(card.name, 118, 14, 700);
  line(card.occupation, 130, 7);
  line(`Passed on ${card.passedOn} with ${card.score} of ${QUESTIONS_IN_A_TEST} right answers`, 148, 6);
  line(`ID: ${card.number} · Valid until ${card.validUntil}`, 158, 6);
  line(NO_INDUSTRY_CARD, 184, 5);
  new jsPDF({ orientation: 'landscape' })
    .addImage(canvas.toDataURL('image/jpeg', 0.92), 'JPEG', 0, 0, width, height)
    .save(`Brontavel-certificate-${card.number}.pdf`);
}
