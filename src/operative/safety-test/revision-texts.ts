import type { TopicKey } from './topics.ts';

/** What there is to learn, after British regulations and HSE guidance. It covers every core subject of the test. */

export interface RevisionMaterial {
  emoji: string;
  opening: string;
  sections: Record<string, string[]>;
}

export const REVISION_MATERIAL: Record<TopicKey, RevisionMaterial> = {
  ppe: {
    emoji: '🦺',
    opening:
      'PPE is the last line of defence: it protects only you, and only while you wear it properly. Your employer must provide it free of charge. You must use it, look after it and report loss or damage.',
    sections: {
      'Head, feet and body': [
        'Wear your helmet square on your head. Replace it after any hard knock or fall, even if no crack shows.',
        'Wear boots with toe caps and a protective midsole, and keep high-visibility clothing clean and fastened.',
        'Choose gloves for the hazard: a glove against cuts will not keep out chemicals.',
      ],
      'Eyes and lungs': [
        'Cutting, grinding and nailing need impact-rated eye protection.',
        'A tight-fitting mask needs a face-fit test and a clean-shaven face. Use FFP3 against silica and wood dust.',
        'A dust mask does nothing against gas, vapour or lack of oxygen.',
      ],
      Ears: [
        'If you must raise your voice to talk at 2 metres, the noise may be harming you.',
        'Hearing protection must be offered from a daily exposure of 80 dB(A) and worn from 85 dB(A).',
        'Hearing lost through noise never comes back.',
      ],
    },
  },
  manual: {
    emoji: '📦',
    opening:
      'Hazardous lifting must be avoided where that is reasonably practicable. What cannot be avoided must be assessed and made safer. The law sets no weight that is safe for everybody.',
    sections: {
      'Before you lift': [
        'Ask whether a trolley, hoist or machine can do it, or whether the load can be split.',
        'Think of the task, yourself, the load and the surroundings. Clear your route.',
        'One person should not repeatedly lay blocks of more than 20 kg.',
      ],
      'The lift': [
        'Stand with your feet apart, one a little forward, and get a good hold.',
        'Bend your back, hips and knees slightly; do not stoop.',
        'Keep the load close to your waist and move smoothly.',
        'Turn by moving your feet, never by twisting.',
      ],
      'Look after yourself': [
        'In a team lift, one person gives the commands.',
        'Report aches early, and tell your supervisor of an old injury.',
      ],
    },
  },
  heights: {
    emoji: '🪜',
    opening:
      'Falls kill more construction workers than anything else. Work at height is work in any place where a fall could injure you, even at or below ground level. First avoid it, then prevent falls, and only then limit their distance and effect.',
    sections: {
      'Scaffolds and towers': [
        'The main guard rail is at least 950 mm high, no gap is more than 470 mm, and there are toe boards.',
        'A scaffold is inspected before first use, every 7 days, and after anything that may have affected it.',
        'Only a competent scaffolder may alter a scaffold.',
        'Never move a tower with people or materials on it.',
      ],
      Ladders: [
        'Use one only for short, low-risk work, and check it first.',
        'Set it at 75°, one out for four up, and secure it. For access it reaches 1 metre above the landing.',
        'Keep three points of contact and do not overreach.',
      ],
      'Roofs and harnesses': [
        'Treat every roof as fragile until a competent person says otherwise.',
        'Clip on as high as you can. Never rely on a harness without a rescue plan.',
        'A harness that has arrested a fall is taken out of use.',
      ],
    },
  },
  electrical: {
    emoji: '⚡',
    opening:
      'You cannot see, hear or smell electricity. Treat every cable as live until a competent person has proved it dead.',
    sections: {
      Tools: [
        'Use battery tools or 110 volts (yellow plugs). Where 230 volts cannot be avoided, use a 30 mA RCD.',
        'Check lead, plug and casing before each use. Take damaged equipment out of use; tape is no repair.',
      ],
      Isolation: [
        'Switch off, lock off, keep the key and put up a notice.',
        'Prove dead with an approved two-pole voltage indicator, checked before and after.',
      ],
      'Lines and buried cables': [
        'Electricity can jump from an overhead line. Keep to the barriers and goalposts.',
        'If your machine touches a line, stay in the cab unless it is on fire, and keep others away.',
        'Before digging, check drawings, scan, mark, and dig trial holes by hand.',
      ],
      'If somebody gets a shock': [
        'Do not touch them until the power is off. Call 999.',
        'If they are not breathing normally, start CPR and send for a defibrillator.',
      ],
    },
  },
  fire: {
    emoji: '🔥',
    opening:
      'A fire needs heat, fuel and oxygen. Keep them apart: clear waste, store gas and fuel in their proper places, and smoke only where it is allowed.',
    sections: {
      'If you find a fire': [
        'Raise the alarm first.',
        'Leave by the nearest safe route and report at the assembly point. Do not go back.',
        'Fight only a small fire, if you are trained and your way out is clear.',
      ],
      Extinguishers: [
        'Water (red label): wood, paper and cloth. Never on electrics or burning liquids.',
        'Foam (cream): burning liquids and solids.',
        'Carbon dioxide (black): live electrical equipment.',
        'Dry powder (blue): most fires, but not in enclosed spaces.',
        'Wet chemical (yellow): cooking oil.',
      ],
      'Hot work': [
        'Get a permit, clear or cover whatever can burn, and keep extinguishers at hand.',
        'Keep a fire watch afterwards for the time on the permit, at least an hour.',
        'LPG is heavier than air and collects in drains and trenches.',
      ],
    },
  },
  'first-aid': {
    emoji: '⛑️',
    opening:
      'Know who your first aiders are, where the kit and the defibrillator are kept, and the address of the site. Reading this does not make you a first aider.',
    sections: {
      'Somebody has collapsed': [
        'Check that it is safe to go near. Shout for help and call 999.',
        'If they do not respond, open the airway and check their breathing for up to 10 seconds.',
        'Not breathing normally: press the centre of the chest 5 to 6 cm deep, 100 to 120 times a minute, and use a defibrillator as soon as it comes.',
        'Breathing normally: use the recovery position, unless you suspect a spinal injury and the airway is clear.',
      ],
      Injuries: [
        'Bleeding: press firmly on the wound. Leave anything that is stuck in it.',
        'Burns: cool under running water for 20 minutes. Use no creams.',
        'Chemicals in an eye: rinse with clean water for at least 20 minutes and get medical help.',
      ],
      Reporting: [
        'Enter every injury in the accident book, and report near misses too.',
        'Under RIDDOR your employer reports deaths, specified injuries, dangerous occurrences and injuries that keep somebody from normal work for more than 7 days.',
      ],
    },
  },
  hazards: {
    emoji: '⚠️',
    opening:
      'Every site is different, so you need an induction before you start on each one. Ask about whatever you do not understand, and sign in and out so that you are accounted for in an emergency.',
    sections: {
      Signs: [
        'Blue circle: you must.',
        'Red ring with a bar: you must not.',
        'Yellow triangle: warning.',
        'Green: escape and first aid. Red square: fire equipment.',
      ],
      'Plant and vehicles': [
        'Keep to pedestrian routes and out of exclusion zones.',
        'Never pass behind a reversing vehicle or under a load.',
      ],
      Excavations: [
        'Buried services are found and marked before digging starts.',
        'No ground can be trusted to stand unsupported. Keep spoil and vehicles back from the edge.',
        'A competent person inspects a supported excavation at the start of every shift.',
        'If somebody collapses in a trench or chamber, stay out and raise the alarm: the air may kill you too.',
      ],
      'Speak up': [
        'If something is unsafe, stop, warn others and tell your supervisor.',
        'Report tingling or numb fingers: vibrating tools do lasting harm.',
      ],
    },
  },
  coshh: {
    emoji: '🧪',
    opening:
      'Substances harm you when you breathe them in, swallow them or get them on your skin. The supplier’s safety data sheet describes the product; your employer’s COSHH assessment says how to use it safely on your job.',
    sections: {
      Dust: [
        'Dust from concrete, brick and stone causes silicosis and lung cancer. Wood dust causes asthma, and hardwood dust nasal cancer.',
        'Use water or extraction on the tool, and a mask as well.',
        'Clean up with an M- or H-class vacuum. Never sweep dry.',
      ],
      'Cement and solvents': [
        'Wet cement burns and causes dermatitis. Wash it off at once.',
        'Ventilate when using solvents, and never clean your skin with them.',
        'Keep substances in their labelled containers. Wash before eating or smoking.',
      ],
      Asbestos: [
        'It has regulations of its own and may be in anything built or refurbished before 2000.',
        'You cannot tell it by looking. If you suspect it, stop, keep others away and report it.',
      ],
    },
  },
  traffic: {
    emoji: '🚧',
    opening:
      'Chapter 8 of the Traffic Signs Manual and the code of practice Safety at Street Works and Road Works say how works are signed, lit and guarded. Street works under NRSWA need a qualified operative on site and a qualified supervisor.',
    sections: {
      'Setting out': [
        'The "Road works ahead" sign goes out first, and is the first that drivers meet.',
        'Face the traffic while you place signs and cones, and check them regularly.',
        'Give pedestrians a safe route that wheelchair users can take too.',
      ],
      'The safety zone': [
        'It is made of the lead-in taper, the longways and sideways clearances and the exit taper.',
        'Do not work or store anything in it.',
        'The sideways clearance is at least 0.5 metres up to 40 mph and 1.2 metres from 50 mph.',
      ],
      'Beside live traffic': [
        'Wear the high-visibility clothing that the risk assessment asks for.',
        'Leave vehicles on the side away from the traffic.',
        'Motorways and high-speed dual carriageways need specially trained traffic management crews.',
      ],
    },
  },
  rams: {
    emoji: '📋',
    opening:
      'A hazard is anything that could cause harm. Risk is how likely that harm is, and how serious. Every employer must assess risks, and with five or more employees must record the significant findings. The method statement says how the job is done safely, step by step.',
    sections: {
      'Assessing a risk': [
        'Find the hazards.',
        'Decide who could be harmed, and how.',
        'Control the risks.',
        'Record the findings.',
        'Review them when anything changes.',
      ],
      'The hierarchy of controls, best first': [
        'Remove the hazard.',
        'Replace it with something safer.',
        'Use engineering controls, such as guards and extraction.',
        'Use safe systems of work, training and signs.',
        'Use PPE for the risk that is left.',
      ],
      'Your part': [
        'Sign only what you have read or had explained, and understood.',
        'Work as it says, with every permit that it names.',
        'If the job cannot be done that way, stop and tell your supervisor.',
      ],
    },
  },
};
