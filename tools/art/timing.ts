interface Timing {
  /** The length of the animation. */
  seconds: number;
  /** The times of events in seconds, which the animation and the sound share. */
  moments: Record<string, number>;
}

/** The timing of each gift's animation and sound. */
export const timing = {
  clover: { seconds: 1.8, moments: { lands: 0.25, shines: 0.7 } },
  spark: { seconds: 1.8, moments: { flashes: 0.35 } },
  coffee: { seconds: 2.4, moments: { lands: 0.35, steams: 0.7 } },
  rose: { seconds: 2.8, moments: { opens: 0.3, blooms: 1.2 } },
  kiss: { seconds: 2, moments: { kisses: 0.55 } },
  ball: { seconds: 2.4, moments: { kicked: 0.1, goal: 1 } },
  meteor: { seconds: 2.6, moments: { comes: 0, bursts: 1.1 } },
  bear: { seconds: 2.6, moments: { lands: 0.35, hugs: 1 } },
  microphone: { seconds: 2.6, moments: { lands: 0.35, sings: 0.9 } },
  heart: { seconds: 3, moments: { beats: 0.5, beatsAgain: 1.1, shines: 1.7 } },
  trophy: { seconds: 3, moments: { lands: 0.45, cheers: 0.9 } },
  crown: { seconds: 3.4, moments: { lands: 0.7, shines: 1.4 } },
  ring: { seconds: 3.2, moments: { turns: 0.3, shines: 1.3 } },
  mask: { seconds: 3.4, moments: { unfolds: 0.4, bursts: 1.1 } },
  butterflies: { seconds: 5, moments: { wakes: 0.2, rises: 1.2, settles: 2.6 } },
  balloon: { seconds: 6, moments: { appears: 0.2, burns: 1.2, sails: 2, leaves: 4.8 } },
  phoenix: { seconds: 6, moments: { glows: 0.2, ignites: 1.4, cries: 2.2, leaves: 4.8 } },
  galaxy: { seconds: 6, moments: { gathers: 0.2, bursts: 1.5, turns: 2.2, leaves: 5 } },
  castle: {
    seconds: 6.4,
    moments: { rises: 0.2, lights: 1.8, firework1: 2.4, firework2: 3, firework3: 3.6, finale: 4.3 },
  },
  rocket: { seconds: 6, moments: { ignites: 0.3, lifts: 1.4, bursts: 3.2, leaves: 3.6 } },
} satisfies Record<string, Timing>;
