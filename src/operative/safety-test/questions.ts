/**
 * The question bank, after British regulations and HSE guidance. The test's terms promise subjects of at most three
 * questions, so more questions mean more subjects. The right answer stands first; an attempt shuffles the answers.
 */

export type BankQuestion = [question: string, right: string, ...wrong: [string, string, string]];
export type Subjects = Record<string, BankQuestion[]>;

export const CORE_SUBJECTS: Subjects = {
  PPE: [
    [
      'Who must pay for the PPE that your work needs?',
      'Your employer',
      'You',
      'You and your employer, half each',
      'The Health and Safety Executive',
    ],
    [
      'Your safety helmet falls from a scaffold onto concrete. What do you do?',
      'Replace it before you work on',
      'Wear it if no crack shows',
      'Wear it until the end of the shift',
      'Tape over any damage',
    ],
    [
      'What does a tight-fitting dust mask need in order to protect you?',
      'A face-fit test and a clean-shaven face',
      'A damp cloth worn underneath',
      'Loose straps, for easy breathing',
      'Nothing: one size seals on every face',
    ],
  ],
  'Manual Handling': [
    [
      'What should be considered first when a heavy load has to be moved?',
      'Whether lifting by hand can be avoided',
      'Who is the strongest in the gang',
      'Which gloves give the best grip',
      'How quickly the job can be finished',
    ],
    [
      'Where should you hold a load that you are carrying?',
      'Close to your waist',
      'At arm’s length',
      'Above your shoulders',
      'To one side of your body',
    ],
    [
      'You have to turn while carrying a load. How?',
      'Move your feet',
      'Twist at the waist',
      'Lean back and swing it round',
      'Turn your shoulders first',
    ],
  ],
  'Fire Safety': [
    [
      'You discover a fire. What do you do first?',
      'Raise the alarm',
      'Collect your tools',
      'Look for your supervisor',
      'Open the doors to let the smoke out',
    ],
    [
      'Which extinguisher is right for live electrical equipment?',
      'Carbon dioxide (black label)',
      'Water (red label)',
      'Foam (cream label)',
      'Wet chemical (yellow label)',
    ],
    [
      'You have finished hot work under a permit. What must follow?',
      'A fire watch for the time on the permit',
      'Nothing, once the flame is out',
      'Taking the extinguishers back at once',
      'Covering the place with dust sheets',
    ],
  ],
  'Site Safety': [
    [
      'What does a round blue sign with a white symbol tell you?',
      'Something that you must do',
      'Something that you must not do',
      'That a hazard is near',
      'The way to a place of safety',
    ],
    [
      'How do you get across a site where plant is working?',
      'On the marked pedestrian route',
      'By the shortest way',
      'Close behind a moving vehicle',
      'On the haul road, facing the traffic',
    ],
    [
      'Which supply is recommended for corded hand tools on site?',
      '110 volts',
      '230 volts',
      '400 volts',
      'Any, if the lead is short',
    ],
  ],
  'Working at Height': [
    [
      'What counts as work at height?',
      'Work wherever a fall could injure you',
      'Only work above 2 metres',
      'Only work above 4 metres',
      'Only work on roofs and scaffolds',
    ],
    [
      'At what angle should a leaning ladder stand?',
      '75°: one out for every four up',
      '45°: one out for every one up',
      '63°: one out for every two up',
      '85°: one out for every ten up',
    ],
    [
      'A scaffold guard rail is in the way of your work. What do you do?',
      'Stop and ask for a scaffolder to alter it',
      'Take it off and put it back afterwards',
      'Climb outside it and hold on',
      'Loosen one end and swing it aside',
    ],
  ],
  'Hazardous Substances': [
    [
      'You uncover something that may be asbestos. What do you do?',
      'Stop, keep others away and report it',
      'Damp it down and carry on',
      'Bag it and put it in the skip',
      'Break off a piece to show your supervisor',
    ],
    [
      'What tells you how to use a hazardous substance safely on your job?',
      'The COSHH assessment',
      'The delivery note',
      'The accident book',
      'The site diary',
    ],
    [
      'How should you clear up fine concrete dust?',
      'With an M- or H-class vacuum',
      'With a dry broom',
      'With compressed air',
      'With a leaf blower, doors open',
    ],
  ],
  'Accidents & First Aid': [
    [
      'You find a workmate collapsed. What comes first?',
      'Check that it is safe to go near',
      'Sit them up',
      'Give them a drink of water',
      'Carry them to the cabin',
    ],
    ['For how long should a burn be cooled under running water?', '20 minutes', '30 seconds', '2 minutes', '5 minutes'],
    [
      'A brick falls and just misses you. What do you do?',
      'Report it as a near miss',
      'Nothing, as nobody was hurt',
      'Report it only if it happens again',
      'Put it back and work on',
    ],
  ],
  'Site Induction': [
    [
      'When do you need a site induction?',
      'Before you start work on each site',
      'Once a year',
      'Only on your first ever site',
      'Only if you stay more than a week',
    ],
    [
      'You did not understand part of the induction. What do you do?',
      'Ask for it to be explained before you start',
      'Sign, and pick it up as you go',
      'Copy what the others do',
      'Follow the rules of your last site',
    ],
    [
      'Why must you sign in and out?',
      'So that everyone is accounted for in an emergency',
      'So that the canteen knows how many to cook for',
      'Because it replaces the induction',
      'Because it counts as a permit to work',
    ],
  ],
  Noise: [
    [
      'Which is a sign that noise may be harming your hearing?',
      'You must raise your voice to talk at 2 metres',
      'You can hear traffic from outside the site',
      'Your voice echoes in an empty room',
      'You can hear a radio on the next floor',
    ],
    [
      'From what daily noise exposure must hearing protection be worn?',
      '85 dB(A)',
      '65 dB(A)',
      '100 dB(A)',
      '120 dB(A)',
    ],
    [
      'Does hearing that has been lost through years of noise come back?',
      'No, the loss is permanent',
      'Yes, after a few weeks of quiet',
      'Yes, with medicine',
      'Yes, if you are under forty',
    ],
  ],
  Excavation: [
    [
      'What must be done before digging starts?',
      'Check drawings, scan and mark buried services',
      'Take a first bucket out to see what is there',
      'Drive in a steel pin to feel for pipes',
      'Nothing, if the hole is under a metre deep',
    ],
    [
      'When must a supported excavation be inspected by a competent person?',
      'At the start of every shift',
      'Once a month',
      'Only after heavy rain',
      'Only when it is first dug',
    ],
    [
      'A workmate collapses in a deep trench, and you cannot see why. What do you do?',
      'Stay out and raise the alarm',
      'Climb in and pull them out',
      'Hold your breath and go down',
      'Put on a dust mask and go down',
    ],
  ],
  'Risk Assessment': [
    [
      'What is a hazard?',
      'Anything that could cause harm',
      'The chance that harm will happen',
      'An accident that has been reported',
      'A breach of the site rules',
    ],
    [
      'Which is the best way to control a risk?',
      'Remove the hazard',
      'Issue PPE',
      'Put up warning signs',
      'Give a toolbox talk',
    ],
    [
      'The job cannot be done as the method statement says. What do you do?',
      'Stop and tell your supervisor',
      'Find your own way and work on',
      'Change the document yourself',
      'Finish first and report it afterwards',
    ],
  ],
};

const MANAGING: Subjects = {
  'Duties under CDM': [
    [
      'When must the construction phase plan be drawn up?',
      'Before the site is set up',
      'Within a month of starting',
      'Only when the HSE asks for it',
      'At handover',
    ],
    [
      'On a project with several contractors, who must see that site inductions are given?',
      'The principal contractor',
      'The principal designer',
      'The local authority',
      'The HSE inspector',
    ],
    [
      'From when must toilets and washing facilities be available?',
      'From the start of the work',
      'From the second week',
      'Once five people are on site',
      'Once mains water is connected',
    ],
  ],
  'Reporting and Supervision': [
    [
      'At what point does time away from normal work make an injury reportable under RIDDOR?',
      'Once it passes 7 days in a row',
      'Once it passes 1 day',
      'Only once it passes 14 days in a row',
      'Only once it passes 28 days in a row',
    ],
    [
      'What is the main purpose of investigating an accident?',
      'To find its causes and prevent another',
      'To find somebody to blame',
      'To work out what it cost',
      'To satisfy the client',
    ],
    [
      'What does a prohibition notice mean?',
      'The activity must stop until the risk is put right',
      'Work may go on for 21 days',
      'Work may go on under supervision',
      'A fine must be paid on the spot',
    ],
  ],
};

export const TRADE_SUBJECTS: Record<string, Subjects> = {
  electrician: {
    'Safe Isolation': [
      [
        'What do you use to prove a circuit dead?',
        'An approved two-pole voltage indicator',
        'A neon screwdriver',
        'A non-contact voltage pen',
        'A lamp plugged into the circuit',
      ],
      [
        'When do you check your voltage indicator on a proving unit?',
        'Before and after the test',
        'Only before the test',
        'Only after the test',
        'Once a year',
      ],
      ['Who keeps the key of your lock-off?', 'You', 'The site office', 'The client', 'Nobody: it stays in the lock'],
    ],
    'Electrical Protection': [
      ['What is the highest rating of an RCD that protects people from shock?', '30 mA', '100 mA', '300 mA', '500 mA'],
      [
        'When may work be done on live conductors?',
        'Only if dead working is unreasonable, live work is reasonable and precautions are taken',
        'Whenever switching off would inconvenience the client or delay other trades',
        'Whenever insulated tools and rubber gloves are at hand',
        'Whenever the supply is no more than 230 volts',
      ],
      ['What colour are 110 volt plugs and sockets?', 'Yellow', 'Blue', 'Red', 'Violet'],
    ],
  },
  scaffolder: {
    'Scaffold Standards': [
      ['What is the least height of a main guard rail?', '950 mm', '470 mm', '750 mm', '850 mm'],
      [
        'How often must a scaffold in use be inspected, at least?',
        'Every 7 days',
        'Every 14 days',
        'Every 28 days',
        'Every 3 months',
      ],
      ['What is the largest gap allowed between guard rails?', '470 mm', '600 mm', '760 mm', '950 mm'],
    ],
    'Fall Protection': [
      [
        'Where is it best to clip on a fall-arrest lanyard?',
        'To a suitable anchor, as high as you can',
        'At your feet',
        'To the nearest scaffold board',
        'To a workmate’s harness',
      ],
      [
        'What must be in place before anyone relies on a harness?',
        'A rescue plan',
        'A spare harness',
        'A hot work permit',
        'A handover certificate',
      ],
      [
        'A harness has arrested a fall. What happens to it?',
        'It is taken out of use',
        'It is used again if it looks sound',
        'It is washed and issued again',
        'It is kept for work on low lifts',
      ],
    ],
  },
  carpenter: {
    'Woodworking Machines': [
      [
        'What do you use to feed the last 300 mm through a bench saw?',
        'A push stick',
        'A gloved hand',
        'Your fingertips',
        'A chisel',
      ],
      [
        'What do you do before changing a saw blade?',
        'Disconnect the power or take out the battery',
        'Let go of the trigger',
        'Tie back the guard',
        'Set the lowest speed',
      ],
      [
        'What is the riving knife for?',
        'It stops the cut closing and kicking back',
        'It keeps the blade sharp',
        'It sets the depth of the cut',
        'It collects the dust',
      ],
    ],
    'Wood Dust and Fixing': [
      [
        'Which illnesses can hardwood dust cause?',
        'Asthma and nasal cancer',
        'Tetanus and blood poisoning',
        'Weil’s disease and jaundice',
        'None: wood is natural',
      ],
      [
        'What is the best control of dust when sanding?',
        'Extraction on the tool',
        'An open window',
        'A fan behind you',
        'Sweeping up often',
      ],
      [
        'A nail gun jams. What do you do first?',
        'Disconnect its air, gas or battery',
        'Look into the nose',
        'Fire it again at the floor',
        'Knock it against a joist',
      ],
    ],
  },
  plumber: {
    'Gas and Hot Work': [
      [
        'Who may work on a gas boiler in a home?',
        'A competent, Gas Safe registered engineer',
        'Any qualified plumber',
        'Anybody with a hot work permit',
        'Anybody who has read the maker’s instructions',
      ],
      [
        'How do you look for a leak on an LPG hose?',
        'With leak detection fluid',
        'With a lighter',
        'By squeezing the hose',
        'By turning up the pressure',
      ],
      [
        'Where does leaked LPG collect?',
        'In low places, such as drains',
        'Under the ceiling',
        'In the roof space',
        'Nowhere: it clears at once',
      ],
    ],
    'Water and Health': [
      [
        'At what water temperature do legionella bacteria multiply?',
        '20 to 45 °C',
        '0 to 10 °C',
        '60 to 70 °C',
        'Above 80 °C',
      ],
      [
        'Which disease is caught from water fouled by rats?',
        'Weil’s disease',
        'Silicosis',
        'Legionnaires’ disease',
        'Asbestosis',
      ],
      [
        'You have been handling lead. What do you do before eating?',
        'Wash hands and face, away from the work',
        'Wipe your hands on your overalls',
        'Put on clean gloves',
        'Drink a glass of milk',
      ],
    ],
  },
  bricklayer: {
    'Cement and Silica': [
      [
        'Wet mortar has got inside your glove. What do you do?',
        'Wash it off at once and change gloves',
        'Let it dry and brush it off',
        'Wash at the next break',
        'Rub in barrier cream over it',
      ],
      [
        'What do you need when cutting blocks with a cut-off saw?',
        'Water suppression and an FFP3 mask',
        'Only the wind at your back',
        'Only a scarf over your mouth',
        'Nothing, for a few cuts',
      ],
      [
        'Which disease is caused by dust from brick, stone and concrete?',
        'Silicosis',
        'Tetanus',
        'Weil’s disease',
        'Hepatitis',
      ],
    ],
    'Loading Out': [
      [
        'Where should a pallet of bricks be landed on a scaffold?',
        'On a loading bay made for the weight',
        'In the middle of any bay',
        'Beside the ladder',
        'Wherever the work is',
      ],
      [
        'What stops bricks falling from a working platform?',
        'Toe boards and brick guards',
        'Barrier tape',
        'The main guard rail',
        'A warning sign below',
      ],
      ['Above what weight should one person not lay blocks repeatedly?', '20 kg', '35 kg', '45 kg', '50 kg'],
    ],
  },
  plant: {
    'Operating Plant': [
      [
        'You lose sight of your signaller. What do you do?',
        'Stop at once',
        'Go on slowly',
        'Sound the horn and go on',
        'Finish the move by mirror',
      ],
      [
        'Your dumper begins to overturn. What do you do?',
        'Stay belted in the seat and hold on',
        'Jump off uphill',
        'Jump off downhill',
        'Undo the belt and stand up',
      ],
      [
        'Your daily check finds a fault in the brakes. What do you do?',
        'Report it and leave the machine unused',
        'Drive in low gear only',
        'Keep to level ground',
        'Report it at the end of the shift',
      ],
    ],
    'Lifting and Services': [
      [
        'How often must chains and slings be thoroughly examined, at least?',
        'Every 6 months',
        'Every 12 months',
        'Every 2 years',
        'Only after damage',
      ],
      [
        'Your machine touches an overhead power line and is not on fire. What do you do?',
        'Stay in the cab, warn others off and call for help',
        'Climb down by the steps',
        'Lift the line off with a length of timber',
        'Ask a workmate to help you down',
      ],
      [
        'You have changed a bucket with a quick hitch. What comes next?',
        'Check that it is locked on, and test it clear of people',
        'Start digging, as its weight will seat it',
        'Lift it high to look from underneath',
        'Check it at the next break',
      ],
    ],
  },
  highways: {
    'Signing and Guarding': [
      [
        'Which sign does a driver normally meet first?',
        'Road works ahead',
        'Road narrows',
        'Keep right',
        'End of road works',
      ],
      ['What may be kept in the safety zone?', 'Nothing', 'Spoil', 'Hand tools', 'Spare barriers and materials'],
      [
        'What is the least sideways clearance at 50 mph or more?',
        '1.2 metres',
        '0.3 metres',
        '0.5 metres',
        '0.8 metres',
      ],
    ],
    'Working near Traffic': [
      [
        'Your works block a footway. What must be provided?',
        'A safe, signed route that wheelchair users can take too',
        'A line of tape between two cones',
        'Only a sign that says the footway is closed',
        'Nothing, if it is for less than a day',
      ],
      [
        'On which side do you leave a vehicle beside live traffic?',
        'The side away from the traffic',
        'The driver’s side, always',
        'The side nearest the tools',
        'Either, if the beacon is on',
      ],
      [
        'What does a yellow plastic pipe under the road usually carry?',
        'Gas',
        'Drinking water',
        'Sewage',
        'Telephone cables',
      ],
    ],
  },
  painter: {
    'Paints and Solvents': [
      [
        'What do you do before sanding paint in an old building?',
        'Find out whether it contains lead',
        'Burn off the top coats',
        'Sand a patch dry to see',
        'Close the windows',
      ],
      [
        'You feel dizzy while using solvent paint indoors. What do you do?',
        'Go into fresh air and report it',
        'Put on a dust mask',
        'Sit down in the room for a while',
        'Work faster to finish',
      ],
      [
        'How do you get paint off your skin?',
        'With hand cleanser, soap and water',
        'With white spirit',
        'With thinners',
        'With petrol',
      ],
    ],
    'Steps and Towers': [
      [
        'What must be so before a mobile tower is moved?',
        'Nobody and nothing is on it',
        'Whoever is on it holds on',
        'Whoever is on it sits down',
        'Its guard rails are off',
      ],
      [
        'You cannot quite reach from your stepladder. What do you do?',
        'Climb down and move it',
        'Lean out with one foot on the sill',
        'Stand on its very top',
        'Rock it closer',
      ],
      [
        'What might a textured ceiling coating from before 2000 contain?',
        'Asbestos',
        'Legionella',
        'Radon',
        'Carbon monoxide',
      ],
    ],
  },
  demolition: {
    'Planning Demolition': [
      [
        'Which asbestos survey is needed before demolition?',
        'A refurbishment and demolition survey',
        'A management survey',
        'A look round by the supervisor',
        'None, if the building is empty',
      ],
      [
        'When must the arrangements for demolition be put in writing?',
        'Always, before the work begins',
        'Only above three storeys',
        'Only when explosives are used',
        'Only when the client asks',
      ],
      [
        'You find a cable that is not on the drawings. How do you treat it?',
        'As live: stop and report it',
        'As dead, since the building is cut off',
        'Cut it with insulated croppers',
        'Pull it out with the machine',
      ],
    ],
    'Demolition Hazards': [
      [
        'A new crack opens in a wall beside you. What do you do?',
        'Get everybody clear and report it',
        'Prop it with what is at hand',
        'Push the wall over',
        'Mark it and watch it as you work',
      ],
      [
        'Your fingers tingle and go numb after using a breaker. What do you do?',
        'Stop and report it',
        'Grip the tool harder',
        'Change hands',
        'Put on thicker gloves and go on',
      ],
      [
        'Why must rubble not pile up on an upper floor?',
        'The floor may collapse',
        'It is harder to sort',
        'It keeps the floor damp',
        'It blunts the tools',
      ],
    ],
  },
  steelfixer: {
    Reinforcement: [
      [
        'Somebody could fall onto upright starter bars. What is needed?',
        'Guarding, or covers made to prevent impalement',
        'Bright paint on their ends',
        'Tape tied between them',
        'A mention at the next briefing',
      ],
      [
        'How should people cross a fixed mat of reinforcement?',
        'On boarded walkways',
        'On the top bars',
        'Stepping between the bars',
        'Along the edge of the shutter',
      ],
      [
        'What keeps a tall wall cage from toppling?',
        'Designed temporary support',
        'Its own tying wire',
        'Its own weight',
        'A workmate who holds it',
      ],
    ],
    'Cutting and Lifting Steel': [
      [
        'How is a bundle of bars lifted by crane?',
        'With rated slings, fitted by a trained slinger',
        'By its bundling wires',
        'With one rope round its middle',
        'With a hook under the top bar',
      ],
      [
        'Who may change an abrasive wheel?',
        'Somebody trained and competent to do so',
        'Anybody over eighteen',
        'Whoever used it last',
        'Anybody with the right spanner',
      ],
      [
        'What protects your eyes when cutting bar with a disc?',
        'Impact-rated goggles or a visor',
        'Sunglasses',
        'Ordinary spectacles',
        'The peak of your helmet',
      ],
    ],
  },
  supervisor: MANAGING,
  manager: MANAGING,
};
