/** The few places that this backend can find, roughly where they are. */

export interface Place {
  street: string;
  town: string;
  postcode: string;
  lat: number;
  lng: number;
}

const place = (street: string, town: string, postcode: string, lat: number, lng: number): Place => ({
  street,
  town,
  postcode,
  lat,
  lng,
});

export const places: readonly Place[] = [
  place('Deansgate', 'Manchester', 'M3 2BW', 53.4805, -2.2484),
  place('Piccadilly', 'Manchester', 'M1 1RG', 53.481, -2.2369),
  place('Oxford Road', 'Manchester', 'M13 9PL', 53.4655, -2.2335),
  place('Trafford Wharf Road', 'Manchester', 'M17 1TZ', 53.4695, -2.2985),
  place('Chapel Street', 'Salford', 'M3 5JZ', 53.4843, -2.2573),
  place('Wellington Road South', 'Stockport', 'SK1 3UA', 53.406, -2.1605),
  place('Stamford Street', 'Ashton-under-Lyne', 'OL6 7LR', 53.4885, -2.0925),
  place('Union Street', 'Oldham', 'OL1 1BD', 53.5405, -2.1115),
  place('Yorkshire Street', 'Rochdale', 'OL16 1BN', 53.6175, -2.155),
  place('The Rock', 'Bury', 'BL9 0JY', 53.5935, -2.2965),
  place('Bradshawgate', 'Bolton', 'BL1 1HQ', 53.5775, -2.4265),
  place('Standishgate', 'Wigan', 'WN1 1UL', 53.5465, -2.6315),
  place('Bridge Street', 'Warrington', 'WA1 2RF', 53.3875, -2.5945),
  place('Dale Street', 'Liverpool', 'L2 2HT', 53.4085, -2.987),
  place('Eastgate Street', 'Chester', 'CH1 1LT', 53.1905, -2.889),
  place('Fishergate', 'Preston', 'PR1 2NJ', 53.7585, -2.7025),
  place('King William Street', 'Blackburn', 'BB1 7DT', 53.7485, -2.4845),
  place('John William Street', 'Huddersfield', 'HD1 1ER', 53.648, -1.784),
  place('Northgate', 'Halifax', 'HX1 1UR', 53.724, -1.8605),
  place('Market Street', 'Bradford', 'BD1 1LH', 53.7935, -1.7525),
  place('Boar Lane', 'Leeds', 'LS1 6EN', 53.796, -1.5445),
  place('Westgate', 'Wakefield', 'WF1 1JY', 53.6825, -1.501),
  place('Coney Street', 'York', 'YO1 9QL', 53.9585, -1.083),
  place('Fargate', 'Sheffield', 'S1 2HE', 53.382, -1.4695),
  place('High Street', 'Doncaster', 'DN1 1DE', 53.5225, -1.134),
  place('Spring Gardens', 'Buxton', 'SK17 6BJ', 53.2585, -1.909),
  place('Iron Gate', 'Derby', 'DE1 3GP', 52.925, -1.477),
  place('Long Row', 'Nottingham', 'NG1 2DH', 52.954, -1.15),
  place('New Street', 'Birmingham', 'B2 4QA', 52.479, -1.899),
  place('Grey Street', 'Newcastle upon Tyne', 'NE1 6AE', 54.972, -1.612),
  place('Corn Street', 'Bristol', 'BS1 1HT', 51.4545, -2.594),
  place('Cheapside', 'London', 'EC2V 6AA', 51.514, -0.094),
];

export interface Hospital {
  name: string;
  lat: number;
  lng: number;
}

const hospital = (name: string, lat: number, lng: number): Hospital => ({ name, lat, lng });

export const hospitals: readonly Hospital[] = [
  hospital('Manchester Royal Infirmary', 53.4625, -2.2265),
  hospital('Salford Royal Hospital', 53.4875, -2.323),
  hospital('Wythenshawe Hospital', 53.389, -2.2925),
  hospital('Stepping Hill Hospital', 53.3835, -2.1315),
  hospital('Tameside General Hospital', 53.4925, -2.0715),
  hospital('Royal Oldham Hospital', 53.553, -2.1225),
  hospital('Royal Bolton Hospital', 53.554, -2.43),
  hospital('Royal Albert Edward Infirmary', 53.5575, -2.629),
  hospital('Warrington Hospital', 53.3945, -2.6105),
  hospital('Royal Liverpool University Hospital', 53.4095, -2.965),
  hospital('Countess of Chester Hospital', 53.2095, -2.898),
  hospital('Royal Preston Hospital', 53.791, -2.707),
  hospital('Royal Blackburn Hospital', 53.7355, -2.4635),
  hospital('Huddersfield Royal Infirmary', 53.6545, -1.816),
  hospital('Calderdale Royal Hospital', 53.7045, -1.8575),
  hospital('Bradford Royal Infirmary', 53.8065, -1.7965),
  hospital('Leeds General Infirmary', 53.8015, -1.5515),
  hospital('Pinderfields Hospital', 53.694, -1.4885),
  hospital('York Hospital', 53.969, -1.0845),
  hospital('Northern General Hospital', 53.4095, -1.456),
  hospital('Doncaster Royal Infirmary', 53.5305, -1.109),
  hospital('Royal Derby Hospital', 52.911, -1.5135),
  hospital("Queen's Medical Centre", 52.944, -1.186),
  hospital('Queen Elizabeth Hospital Birmingham', 52.452, -1.943),
  hospital('Royal Victoria Infirmary', 54.98, -1.615),
  hospital('Bristol Royal Infirmary', 51.4585, -2.597),
  hospital('Royal London Hospital', 51.519, -0.0595),
];
