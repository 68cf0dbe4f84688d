import type { FormKey } from '../records.ts';

export const categories = {
  civil: { label: 'Civil Engineering', icon: 'construction' },
  electrical: { label: 'Electrical', icon: 'zap' },
  scaffolding: { label: 'Scaffolding', icon: 'construction' },
  construction: { label: 'Construction', icon: 'hard-hat' },
  hea: { label: 'Health & Safety', icon: 'shield' },
  highways: { label: 'Highways', icon: 'route' },
  plant: { label: 'Plant & Machinery', icon: 'tractor' },
  environmental: { label: 'Environmental', icon: 'sprout' },
};

export const themes = {
  professional: { chip: 'Professional', name: 'Professional', icon: 'briefcase', colours: '#ff7a00, #1e293b' },
  clean: { chip: 'Clean', name: 'Clean Blue', icon: 'sparkles', colours: '#3b82f6, #f8fafc' },
  minimal: { chip: 'Minimal', name: 'Minimal Green', icon: 'leaf', colours: '#10b981, #fff' },
  corporate: { chip: 'Corporate', name: 'Corporate Cyan', icon: 'building-2', colours: '#06b6d4, #e0f2fe' },
};

type Frequency = 'daily' | 'weekly' | 'monthly' | 'quarterly' | 'six-monthly' | 'as-needed';

const row = (number: string, title: string, category: keyof typeof categories, frequency: Frequency, description: string, form?: FormKey) => ({ number: `FORM-${number}`, title, category, description, frequency, form });

export const formsDatabase = [
  row('001', 'Site Inspection Report', 'civil', 'daily', 'Daily site inspection and condition report'),
  row('002', 'Alloy Tower Inspection', 'scaffolding', 'daily', 'Mobile tower and podium checks', 'alloyTower'),
  row('003', 'Scaffold Tube & Fittings', 'scaffolding', 'daily', 'Tube and fitting scaffold checks', 'scaffoldTube'),
  row('004', 'Ladder Inspection', 'construction', 'daily', 'Ladder and stepladder condition', 'ladder'),
  row('005', 'MEWP Service Checks', 'plant', 'daily', 'Access platform daily and weekly checks', 'mewp'),
  row('006', 'Crane Lifting Equipment Register', 'plant', 'weekly', 'Chains, slings and shackles in use', 'craneRegister'),
  row('011', 'PUWER Register', 'hea', 'monthly', 'Work equipment and its inspections', 'puwerRegister'),
  row('012', 'HAVs Record Sheet', 'hea', 'daily', 'Hand-arm vibration exposure tracking', 'havs'),
  row('013', 'Dynamic Risk Assessment', 'hea', 'as-needed', 'Changes to the sequence of works', 'addendum'),
  row('014', 'Workpoint Risk Assessment', 'hea', 'daily', 'Hazards and controls before a task starts', 'workpoint'),
  row('018', 'Excavator Daily Checks', 'plant', 'daily', 'Excavator pre-use and weekly checks', 'excavator'),
  row('019', 'Telehandler Inspection', 'plant', 'daily', 'Telehandler pre-use checks', 'telehandler'),
  row('020', 'RAMAX Checksheet', 'plant', 'daily', 'Trench roller daily and weekly checks', 'ramax'),
  row('021', 'LOLER Excavator Lifting', 'plant', 'six-monthly', 'Lifting equipment used with excavators', 'lolerRegister'),
  row('022', 'Roller Inspection', 'plant', 'daily', 'Roller pre-use checks', 'roller'),
  row('023', 'Static Pump Boom Check', 'plant', 'daily', 'Concrete pump and placing boom checks', 'pumpBoom'),
  row('024', 'Harness Inspection', 'hea', 'daily', 'Harness and lanyard pre-use checks', 'harness'),
  row('025', 'H20 Propping & Beam Inspection', 'civil', 'daily', 'Falsework checks at the end of a shift', 'propping'),
  row('027', 'Access Equipment Inspection', 'scaffolding', 'daily', 'Uniscaff, Haki, staircases', 'access'),
  row('031', 'Accident Report', 'hea', 'as-needed', 'Injury, cause, witnesses and actions', 'accident'),
  row('033', 'Toolbox Talk Attendance', 'hea', 'daily', 'Who attended which talk', 'toolboxAttendance'),
  row('034', 'Fixed Deck Inspection', 'scaffolding', 'daily', 'Loading deck condition and fixings', 'fixedDeck'),
  row('035', 'Catch-Fan Inspection', 'scaffolding', 'daily', 'Fan frames, nets and anchors', 'catchFan'),
  row('036', 'Daily Activity Briefing', 'hea', 'daily', "The day's tasks and who was briefed", 'briefing'),
  row('037', 'Generator Inspection', 'plant', 'daily', 'Running hours, levels and condition', 'generator'),
  row('039', 'Edge Protection Inspection', 'scaffolding', 'daily', 'Posts, barriers and gaps at slab edges', 'edgeProtection'),
  row('E01', 'Electrical Installation Certificate', 'electrical', 'as-needed', 'Completion of electrical work to BS 7671', 'electricalInstallation'),
  row('E02', 'Electrical Test Results', 'electrical', 'as-needed', 'Circuit and RCD test readings', 'electricalTest'),
  row('E03', 'Portable Appliance Test (PAT)', 'electrical', 'quarterly', 'PAT testing record sheet'),
  row('E04', 'Emergency Lighting Test', 'electrical', 'monthly', 'Function and duration tests'),
  row('E05', 'Distribution Board Inspection', 'electrical', 'six-monthly', 'Board condition, labels and protection'),
  row('H01', 'Highway Inspection Report', 'highways', 'weekly', 'Surfacing, marking and drainage', 'highway'),
  row('H02', 'Traffic Management Plan', 'highways', 'daily', 'Signs, cones and safety zones'),
  row('H03', 'Road Closure Checklist', 'highways', 'as-needed', 'Orders, diversions and access'),
  row('H04', 'Permit to Dig', 'highways', 'as-needed', 'Buried services located before digging'),
  row('EN01', 'Environmental Inspection', 'environmental', 'weekly', 'Waste, water, fuel and wildlife'),
  row('EN02', 'Waste Transfer Note', 'environmental', 'as-needed', 'What left the site, and with whom'),
  row('EN03', 'Pollution Incident Report', 'environmental', 'as-needed', 'Spills, containment and reporting'),
  row('EN04', 'Noise Monitoring Log', 'environmental', 'daily', 'Readings at the site boundary'),
  row('EN05', 'Dust Suppression Check', 'environmental', 'daily', 'Damping down and extraction'),
  row('C01', 'Concrete Pour Report', 'construction', 'as-needed', 'Deliveries, slump tests and cubes', 'concretePour'),
  row('C02', 'Material Delivery Docket', 'construction', 'as-needed', 'Quantity, condition and certificates', 'materialDelivery'),
  row('C03', 'Quality Inspection Report', 'construction', 'daily', 'Workmanship checks for each trade', 'dailyQuality'),
  row('C04', 'Snag List', 'construction', 'weekly', 'Defects and remedial works list', 'snagList'),
  row('C05', 'Handover Certificate', 'construction', 'as-needed', 'Completed work handed to the client'),
];
