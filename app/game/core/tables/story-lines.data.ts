/** The radio lines of the story. Keep them short: players read them during a fight. */

/** Captain Hollin, TALLY, Korrin Dask and the Sower (speakers.ts). */
export type Speaker = "C" | "V" | "K" | "S";
/**
 * The speaker comes first and is a key of `SPEAKERS`, which gives the name, colour and face.
 * `pickLine()` takes pools of these and compares indexes, not texts: in a pool of three, index 2
 * drawn twice in a row becomes (2 + 1) % 3 = 0. A pool of two therefore alternates, and a pool of
 * one, such as `POOLS.revive`, repeats its line. Tables keyed by sector give undefined for a
 * sector without a row, such as `BOSS_LINES[6]`. The tuple is readonly because `LAST_WORDS` is one
 * shared object, used both in `BOSS_DOWN_LINES` and in `ENDING`.
 */
export type StoryLine = readonly [who: Speaker, text: string];
/** Lines for the first, second and third act. */
type ByAct = readonly [readonly StoryLine[], readonly StoryLine[], readonly StoryLine[]];

/** After the last boss, and again as the first line of the ending. */
const LAST_WORDS: StoryLine = ["S", "then … you … plant … them"];

/** When a sector begins. */
export const SECTOR_LINES: Readonly<Record<number, StoryLine>> = {
  1: ["C", "Captain Hollin, Vireon. That dust behind us was our moon. Keep the rest of it off my deck."],
  2: ["V", "These asteroids glow because they are charged. I am told it is pretty. I have it down as a hazard."],
  3: ["C", "That little red star ate my first ship. If you pass any of her, be polite."],
  4: ["V", "The ions have taken four of my sensors. I will be looking through your canopy, if you don't mind."],
  5: ["V", "This was three moons once. Somebody has been living in what is left of them, and has seen us."],
  6: ["V", "The black hole slows my clock. I will be 0.4 seconds younger than you. Please be patient with me."],
  7: ["C", "They built the Vireon in a yard like this one. She was late then, too."],
  8: ["V", "These crystals repeat every call they hear. They have been saying 'please respond' for sixty years."],
  9: ["K", "This is the Drift, little carrier, and the Drift has a toll. Korrin Dask collects."],
  10: ["C", "The passengers are at the windows for the aurora. Give them something dull to watch: an empty sky."],
  11: ["V", "212 berths in this dock, all empty, and every clamp was cut from outside. The clans shop here."],
  12: ["K", "My grandmother cast hulls in this foundry. You fly through her kitchen and wipe no boots."],
  13: ["C", "Those warships were dead before I was born. Don't let the live ones hide among them."],
  14: ["V", "Something passed here, and its wake has not closed. I have no ship of that size on file."],
  15: ["C", "So this is where the meteors are made. And Dask has parked his best guns in front of it."],
  16: ["V", "The slipstream runs one way. Eleven of those meteors are going the other. I'd like to know how."],
  17: ["C", "A rock just went round a shipyard to get at us. In thirty years I never saw a rock take trouble."],
  18: ["V", "The relay is repeating a distress call. It is ours, from the night the moon fell. Who sent it here?"],
  19: ["K", "Three of my ships are gone from the Drift, and you didn't shoot them. Who did, captain?"],
  20: ["C", "The same green lights as before, and nobody at the windows. Bring us through quietly."],
  21: ["S", "PLEASE … RESPOND … PLEASE … RESPOND"],
  22: ["V", "The furnaces lit themselves an hour before we came. It is baking more stones. For us, I think."],
  23: ["C", "The dead fleet has turned its bows toward us. TALLY says tides. TALLY has never lied before."],
  24: ["V", "I sent it a greeting, since nobody had. The whole wake went still. Then it threw a comet."],
  25: ["S", "WARM … BOX … IN … YOUR … SHIP … GIVE"],
  26: ["C", "That planet has kept one storm going for four hundred years. Ours only feels like it."],
  27: ["V", "Stones hit the yard, the dock, the bridge. Never deck nine. I have moved the school there."],
  28: ["K", "The crystals play me my dead pilots, calling for help. I'll hear your captain out. Once."],
  29: ["C", "Dask's own harbour. Lights off, doors open, nobody collecting. I never thought I'd miss the man."],
  30: ["V", "A child was born under the aurora. We are 4,113 now. I have corrected every form on this ship."],
  31: ["K", "What is left of the clans is tied up at this dock. We fly with you now. Make no speech."],
  32: ["C", "Dask says his grandmother would have charged us for the heat in here. I think we're friends."],
  33: ["S", "ALL … SHIPS … EMPTY … ALL … STONES … EMPTY"],
  34: ["V", "Seen from above, this wake is a furrow. There are thousands, dead straight. Nothing came up."],
  35: ["C", "We sawed one of the forge's stones in half. Hollow, smooth as a cup. Somebody used to fill them."],
  36: ["V", "It was never shooting at us. It sows down this stream. It ran out of seeds and kept the habit."],
  37: ["K", "The shipyard had paint, and I took what there was. If you see an ugly ship, it's mine. Hold fire."],
  38: ["C", "My mother's in that relay, reading out a shopping list. Bread, seeds, string. Fly on, please."],
  39: ["S", "OPEN … WARM … BOX … I … PLANT"],
  40: ["V", "It broke our moon by accident, with an empty pod. I tell you now, while they watch the aurora."],
  41: ["C", "Last dock before the gate. I asked who wanted to get off. It has no air, but it was only fair."],
  42: ["K", "I lit my grandmother's furnace one more time. Your plating is clan steel now. No charge."],
  43: ["V", "I am reading out the names of these dead ships as we pass. Somebody should. It takes an hour."],
  44: ["C", "This wake turns off for our gate. I'd hoped to meet whatever made it later. Never, say."],
  45: ["S", "LAST … STONES … NO … MORE … AFTER"],
  46: ["V", "61,204 stones are in the stream with us. It has thrown everything. I don't think it has a plan."],
  47: ["C", "Any yard would scrap the Vireon on sight. She's more patch than ship. Don't say it near her."],
  48: ["K", "I told the crystals a joke. In sixty years somebody flies by and hears Korrin Dask laughing."],
  49: ["V", "Mr. Dask has hung a sign in the Drift: toll suspended. I have asked him for a copy."],
  50: ["S", "I … WAITED … NOBODY … CAME … BACK"],
  51: ["C", "There's the gate, and there's what stands in it. Keep my deck clean once more. Then we get rain."],
};

/** When the boss of a sector arrives. */
export const BOSS_LINES: Readonly<Record<number, StoryLine>> = {
  5: ["V", "Dide Devovo, says its transponder. Its mines follow heat, and you are the warmest thing out there."],
  10: ["K", "The Gravity Warden keeps my gate. Nothing heavy gets past him, and you look heavy to me."],
  15: ["K", "Twin Lancer: my two best gunners in one hull. They never agree on a direction. Good luck."],
  20: ["V", "Inferno Titan. The clans say it isn't theirs. Nobody is flying it. I have looked twice."],
  25: ["S", "LEVIATHAN … PUT … OUT … THE … LIGHTS"],
  30: ["V", "Dide Devovo again. I have him down as dead since sector 5. Nobody has told his mines."],
  35: ["C", "The Gravity Warden, welded back together by something that never saw a ship from inside."],
  40: ["K", "That's Twin Lancer. I buried those two myself. Put them back, pilot."],
  45: ["V", "Inferno Titan. Its fires fall in a row, like beans in a garden. I wish I hadn't noticed."],
  50: ["K", "Void Leviathan takes the lights first. My thirty wings will keep theirs on for you."],
  51: ["S", "SOWER … HAS … NO … SEEDS … GIVE … SEEDS"],
};

/** When that boss is destroyed. */
export const BOSS_DOWN_LINES: Readonly<Record<number, StoryLine>> = {
  5: ["C", "Dide Devovo is down. Log the kill, and then log my complaint about the mines."],
  10: ["C", "The Gravity Warden has let go of us. I'd forgotten what my own feet weigh."],
  15: ["K", "You shot Twin Lancer out from under my flag. The toll goes up. So does my opinion of you."],
  20: ["V", "Inferno Titan is out. No crew, no pods, nobody to rescue. It was flown from very far away."],
  25: ["C", "Void Leviathan's gone and the lights are back. Count heads, TALLY. Take your time."],
  30: ["V", "Dide Devovo is down for the second time. I have written 'final' and underlined it."],
  35: ["C", "That's the Gravity Warden in pieces. Small ones, please. I won't meet him a third time."],
  40: ["K", "Twin Lancer can rest. They'd have choked on a thank-you, so you get it from me."],
  45: ["C", "Inferno Titan is down, and it's quiet. I distrust quiet. I'll take a minute of it."],
  50: ["V", "Void Leviathan is dark. I counted thirty clan wings before the fight, and thirty after."],
  51: LAST_WORDS,
};

/** Random lines for events that can happen in any sector. Some differ by act. */
export const POOLS: Readonly<
  Record<"boss" | "bossDown" | "raider", ByAct> &
    Record<"vireonHit" | "vireonLow" | "revive" | "endless" | "daily", readonly StoryLine[]>
> = {
  boss: [
    [
      ["V", "Large contact over the deck. Registered as a freighter. Those are not freight."],
      ["C", "That thing's bigger than our mess hall. Keep it out of our mess hall."],
      ["K", "You asked to speak to somebody in charge. This is him."],
    ],
    [
      ["V", "Heavy ship, no crew. It is steered the way the meteors are, only with more guns."],
      ["S", "BIG … STONE … GO … BIG … STONE"],
      ["C", "Nobody at its helm, and it still flies straighter than my cadets. Bring it down."],
    ],
    [
      ["V", "Heavy contact. It is made of four ships that we have already met. I remember them all."],
      ["K", "My wings take its flanks. The middle is yours, as usual."],
      ["C", "Another big one. I stopped being impressed ten sectors ago. Don't tell it."],
    ],
  ],
  bossDown: [
    [
      ["C", "Mind the pieces, pilot. I'd only just had that deck swept."],
      ["V", "Deck four is applauding. I have left their microphone open for you."],
      ["K", "That one was mine. The next will be bigger. I never send two small ones."],
    ],
    [
      ["C", "Down, and nobody in it to bury. I don't know why that's worse."],
      ["V", "Whatever steered it let go a second before the end. It always does. I keep wondering why."],
      ["C", "The wreck's still sending one word: 'please'. TALLY, take that off the passengers' channel."],
    ],
    [
      ["C", "That's one more that won't see Talmera. We might."],
      ["K", "Ha. My crews bet on you now. I took the long odds early, and I am a rich man."],
      ["V", "My log says 'we' for this now. It used to say 'the escort'. Nobody has complained."],
    ],
  ],
  raider: [
    [
      ["K", "Those are my collectors. Be polite to them. They're paid by the hole."],
      ["K", "The first ship is a reminder. The ones after it are interest."],
      ["V", "Raider inbound. It aims for our engines and never for our windows. Somebody has rules."],
    ],
    [
      ["V", "Raider inbound. Clan paint, clan guns, and an empty seat."],
      ["K", "That's one of mine with nobody in it. Send it home, escort."],
    ],
    [
      ["K", "It wears my colours, and it's none of my people. Take the paint off it."],
      ["V", "Raider inbound. Thirty of those ships are friends these days. This one didn't wave."],
    ],
  ],
  vireonHit: [
    ["V", "The ceiling has come down on choir practice. They are singing one deck lower."],
    ["V", "The deck has more holes than its drawings. I am correcting the drawings."],
    ["V", "I can patch what is holed. I can't patch what is gone."],
  ],
  vireonLow: [
    ["C", "One more like that and I'll be commanding two half carriers. Get over the deck, pilot."],
    ["C", "Everybody's in suits and nobody's joking. Pilot, we have nothing left to be hit on."],
  ],
  revive: [["V", "I have put your ship back together from memory. Two bolts were left over. Fly gently."]],
  endless: [
    ["C", "The Long Watch, pilot. Talmera's asleep down there. Nothing lands on it while we're up."],
    ["V", "The storm has followed us. There is no last wave on my list. I will count them anyway."],
  ],
  daily: [["C", "Same sky for every pilot today. Some are back already, and they won't talk about it."]],
};

/** On the defeat screen, after the loss of the ship or of the carrier. */
export const DEFEAT_LINES: Readonly<Record<"ship" | "vireon", readonly StoryLine[]>> = {
  ship: [
    ["C", "Your pod's back in the hangar with you in it. Drink something. Then take the spare."],
    ["V", "I caught your pod with the cargo arm. You were swearing, so I have logged you as unhurt."],
  ],
  vireon: [
    ["V", "Everybody reached the boats. I counted twice, and then once more because I wanted to."],
    ["C", "All off her and all alive. We tow her, we patch her, we go on. She's been lost before."],
  ],
};

/** After the last sector, in this order. */
export const ENDING: readonly StoryLine[] = [
  LAST_WORDS,
  ["V", "Gate at ninety percent. Ninety-five. I am counting aloud because the children asked me to."],
  ["K", "Here the Drift ends, and so does my road. Go. The toll was only ever for coming back."],
  ["C", "All hands, sit down and hold on to somebody. Pilot, get aboard my ship. We jump on three."],
  ["V", "4,113 aboard before the gate, 4,113 after it. Something is hitting the hull. It is rain."],
  ["C", "Welcome to Talmera. Somebody open deck nine. We've a stranger's planting to finish."],
];

/**
 * Plain text that has to agree with the lines above by hand, as nothing is computed. The 4,113
 * colonists also appear in the line of sector 30 and twice in the fifth line of `ENDING`, so a new
 * number must go into all of these places. The title repeats the opening words of the last line of
 * `ENDING`, the beans answer its "planting to finish", and The Long Watch is named in
 * `POOLS.endless` too.
 */
export const ENDING_CARD = {
  kicker: "Operation Lantern complete",
  title: "Welcome to Talmera",
  text: "4,113 colonists are down, and wet, and nobody minds. The first row of beans is in. Part of the storm came through the gate behind you, so somebody has to watch the sky.",
  start: "Begin The Long Watch",
};
