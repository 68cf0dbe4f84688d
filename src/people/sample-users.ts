/**
 * Supplies three made-up people of one company in the shape of a directory card, with the type
 * that describes such a card.
 */
export interface DirectoryCard {
  id: number;
  fullName: string;
  email: string;
  mobile?: string;
  jobRole?: string;
  role: string;
  status: string;
  profileImage?: string;
  company?: string;
}

const company = 'Test Company Ltd';

/**
 * The ids differ, two people are active and one is pending. None sets `profileImage`, so code that
 * draws these cards must cope without a picture.
 */
export const sampleUsers: DirectoryCard[] = [
  {
    id: 1,
    fullName: 'Huw Morgan',
    email: 'huw.morgan@test.example',
    mobile: '07700 900101',
    jobRole: 'Site Supervisor',
    role: 'supervisor',
    status: 'active',
    company,
  },
  {
    id: 2,
    fullName: 'Leila Haddad',
    email: 'leila.haddad@test.example',
    mobile: '07700 900202',
    jobRole: 'Electrician',
    role: 'operative',
    status: 'active',
    company,
  },
  {
    id: 3,
    fullName: 'Rory Quigley',
    email: 'rory.quigley@test.example',
    mobile: '07700 900303',
    jobRole: 'Plumber',
    role: 'operative',
    status: 'pending',
    company,
  },
];
