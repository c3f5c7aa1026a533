/*
 * Reads parts written as words and has them played onto a tape. Effects and music go the same way:
 * SignsOf cuts a part into signs with times in steps, PitchesOf makes pitches of a sign,
 * Orchestra::Find gives the layers and their loudness, and Sounds::Play adds the note. Pitches are
 * half tones above C0 until a note is played, when FrequencyOf turns them into Hertz.
 * Tape::Reverberate has to come after the last note, for it works on what the notes have left on
 * the tape.
 */
#include "tools/sounds/Score.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <sstream>
#include <stdexcept>

namespace Sounds {

// Root and Bass have no octave yet; ToneOf finds one. "Am/G" has the root 9 and the bass 7, and
// without a slash both are the same.
struct Chord {
    int Root = 0, Bass = 0;
    std::vector<int> Tones;  ///< above the root
};

namespace {

std::vector<std::string> WordsOf(const std::string& pText) {
    std::istringstream text(pText);
    return {std::istream_iterator<std::string>(text), {}};
}

/// Half tones above C0, from the beginning of pText, which loses them.
int TakeTone(std::string_view& pText) {
    // A letter's place is its distance from C in half tones: D is at 2, F at 5, B at 11. A blank
    // in the text is turned away first, since find would take it for the tone 1.
    static constexpr std::string_view Tones = "C D EF G A B";
    const size_t tone = pText.empty() || pText[0] == ' ' ? Tones.npos : Tones.find(pText[0]);
    if (tone == Tones.npos) {
        throw std::runtime_error("There is no tone " + std::string(pText));
    }
    pText.remove_prefix(1);
    int halfTones = static_cast<int>(tone);
    // The result may leave the octave: "Cb" is -1 and "B#" is 12. So "Cb4" becomes -1 + 48 = 47,
    // the same as "B3".
    for (; pText.starts_with('#') || pText.starts_with('b'); pText.remove_prefix(1)) {
        halfTones += pText[0] == '#' ? 1 : -1;
    }
    return halfTones;
}

/// "C#4" as half tones above C0.
int PitchOf(std::string_view pNote) {
    std::string_view rest = pNote;
    const int tone = TakeTone(rest);
    if (rest.size() != 1 || rest[0] < '0' || rest[0] > '9') {
        throw std::runtime_error("There is no note " + std::string(pNote));
    }
    return tone + 12 * (rest[0] - '0');
}

// A4 is the pitch 9 + 12 * 4 = 57 and has 440 Hz; 12 more double it. Fractions of a half tone work
// too.
float FrequencyOf(float pPitch) {
    return 440 * std::exp2((pPitch - 57) / 12);
}

Chord ChordOf(std::string_view pName) {
    static const std::map<std::string_view, std::vector<int>> Kinds = {
        {"", {0, 4, 7}},         {"m", {0, 3, 7}},       {"7", {0, 4, 7, 10}},     {"maj7", {0, 4, 7, 11}},
        {"m7", {0, 3, 7, 10}},   {"6", {0, 4, 7, 9}},    {"m6", {0, 3, 7, 9}},     {"sus2", {0, 2, 7}},
        {"sus4", {0, 5, 7}},     {"dim", {0, 3, 6}},     {"add9", {0, 4, 7, 14}},  {"madd9", {0, 3, 7, 14}},
        {"9", {0, 4, 10, 14}},   {"m9", {0, 3, 10, 14}}, {"maj9", {0, 4, 11, 14}}, {"5", {0, 7}},
        {"7sus4", {0, 5, 7, 10}}};
    std::string_view rest = pName;
    Chord chord;
    chord.Root = chord.Bass = TakeTone(rest);
    // Without a slash find gives npos, which is cut to the end here: the whole rest is then the
    // kind, and no bass follows.
    const size_t slash = std::min(rest.find('/'), rest.size());
    const auto kind = Kinds.find(rest.substr(0, slash));
    if (kind == Kinds.end()) {
        throw std::runtime_error("There is no chord " + std::string(pName));
    }
    chord.Tones = kind->second;
    if (slash < rest.size()) {
        rest.remove_prefix(slash + 1);
        chord.Bass = TakeTone(rest);
    }
    return chord;
}

// The same tone in the first octave from pLowest up: AtLeast(7, 24) is 31. In C++ -17 % 12 is -5,
// so 12 is added and the remainder taken again.
int AtLeast(int pPitch, int pLowest) {
    return pLowest + ((pPitch - pLowest) % 12 + 12) % 12;
}

/// The pitch of a chord's tone, counted from 1 upwards.
int ToneOf(const Chord& pChord, int pNumber, int pFrom, bool pByRoot) {
    std::vector<int> tones;
    // By root, the bass gets the first place from pFrom up and the other tones lie above it.
    // Otherwise each tone gets its own first place from pFrom up, so 1 need not be the root: C
    // major from 55 gives 55, 60 and 64, with the G first.
    const int root = AtLeast(pByRoot ? pChord.Bass : pChord.Root, pFrom);
    for (const int tone : pChord.Tones) {
        tones.push_back(pByRoot ? (tone == 0 ? root : AtLeast(pChord.Root + tone, root)) : AtLeast(root + tone, pFrom));
    }
    std::ranges::sort(tones);
    const int count = static_cast<int>(tones.size());
    // The sorted tones lie within one octave, so a further round is simply 12 higher. Of 55, 60
    // and 64 the number 4 is 55 + 12 = 67.
    return tones[static_cast<size_t>((pNumber - 1) % count)] + 12 * ((pNumber - 1) / count);
}

/// One sign of a part, with its time in steps.
struct Sign {
    std::string Text;
    float Begin, Steps;
    float Volume;
};

/// pSteps gets the length of all of them.
std::vector<Sign> SignsOf(const std::string& pText, float* pSteps = nullptr) {
    std::vector<Sign> signs;
    float at = 0;
    bool holds = false;
    for (std::string word : WordsOf(pText)) {
        if (word == "|") {
            continue;
        }
        // A "-" prolongs a sign only while holds is set. After a rest or at the beginning it is a
        // rest itself, so signs.back() is not asked for when there is no sign.
        if (word == "-" && holds) {
            signs.back().Steps += 1;
        } else if (word == "." || word == "-") {
            holds = false;
        } else {
            float volume = 0;
            for (; word[0] == '!' || word[0] == '?'; word.erase(0, 1)) {
                volume += word[0] == '!' ? 3.0f : -5.0f;
            }
            signs.push_back({word, at, 1, volume});
            holds = true;
        }
        at += 1;
    }
    // Rests at the end count too, though no sign shows them; PlayPart needs them to repeat a
    // pattern in time. "C5 - . -" gives one sign of 2 steps and the length 4.
    if (pSteps) {
        *pSteps = at;
    }
    return signs;
}

/// The pitches that a sign stands for; from is where a chord's tones are counted from.
std::vector<int> PitchesOf(const std::string& pSign, const Chord& pChord, int pFrom, bool pByRoot) {
    if (pSign == "*") {
        std::vector<int> pitches;
        for (int tone = 1; tone <= static_cast<int>(pChord.Tones.size()); ++tone) {
            pitches.push_back(ToneOf(pChord, tone, pFrom, pByRoot));
        }
        return pitches;
    }
    if (std::isdigit(pSign[0])) {
        return {ToneOf(pChord, std::stoi(pSign), pFrom, pByRoot)};
    }
    return {PitchOf(pSign == "x" ? "C5" : pSign)};
}

}  // namespace

const std::vector<Layer>& Orchestra::Find(const std::string& pName, int pPitch, float pSeconds, float& pLoudness) {
    const auto instrument = mInstruments.find(pName);
    if (instrument == mInstruments.end()) {
        throw std::runtime_error("There is no instrument " + pName);
    }
    // Measuring plays a whole note, so it is done once for each name and pitch. pSeconds is not in
    // the key: the length given at the first call decides for later ones.
    const auto [known, isNew] = mLoudness.try_emplace({pName, pPitch});
    if (isNew) {
        const float frequency = FrequencyOf(static_cast<float>(pPitch));
        known->second = LoudnessOf(instrument->second, frequency, pSeconds, mLowest);
    }
    pLoudness = known->second;
    return instrument->second;
}

void Effect::Describe(Engine::Fields& pFields) {
    pFields("step", Step);
    pFields("play", Play);
    pFields("level", Level);
    pFields("room", Room);
    pFields("size", Size);
    pFields("length", Length);
    pFields("variants", Variants);
    pFields("most", Most);
    pFields("sounds", Sounds);
    pFields.Check(!Play.empty() && !Variants.empty() && Step > 0 && Length >= 0, "plays nothing");
}

Tape Effect::Render(Orchestra& pOrchestra, float pHalfTones, uint32_t pSeed) const {
    Tape tape(static_cast<size_t>(Length * Rate));
    Dice dice(pSeed);
    for (const auto& [name, notes] : Play) {
        for (const Sign& sign : SignsOf(notes)) {
            const int pitch = PitchesOf(sign.Text, {}, 0, false).front();
            float loudness = 0;
            const std::vector<Layer>& instrument = pOrchestra.Find(name, pitch, Step, loudness);
            // Taking the loudness off makes instruments equal: at -18 decibels "!C5" gets 3 + 18 =
            // 21. pHalfTones moves the frequency alone, so variants share what Find has measured
            // at the written pitch.
            Sounds::Play(instrument,
                         {.Begin = sign.Begin * Step,
                          .Seconds = sign.Steps * Step,
                          .Frequency = FrequencyOf(static_cast<float>(pitch) + pHalfTones),
                          .Volume = sign.Volume - loudness,
                          .Room = Room},
                         dice, tape);
        }
    }
    tape.Reverberate(Size);
    return tape;
}

void Music::Part::Describe(Engine::Fields& pFields) {
    pFields("instrument", Instrument);
    pFields("from", From);
    pFields("byRoot", ByRoot);
    pFields("step", Step);
    pFields("volume", Volume);
    pFields("pan", Pan);
    pFields("room", Room);
    pFields.Check(Step > 0, "needs a step");
}

void Music::Describe(Engine::Fields& pFields) {
    pFields("tempo", Tempo);
    pFields("beats", Beats);
    pFields("swing", Swing);
    pFields("level", Level);
    pFields("size", Size);
    pFields("bgms", Bgms);
    pFields("parts", Parts);
    pFields("sections", Sections);
    pFields("form", Form);
    pFields.Check(Tempo >= 20 && Beats > 0 && !Form.empty(), "needs a tempo, beats and a form");
}

// Each word is a bar, so "C Am F+G" has 3 bars, or 12 beats at 4 a bar.
float Music::BeatsOf(const std::string& pSection) const {
    return static_cast<float>(WordsOf(Sections.at(pSection).at("chords")).size()) * static_cast<float>(Beats);
}

float Music::Seconds() const {
    float beats = 0;
    for (const std::string& section : WordsOf(Form)) {
        beats += BeatsOf(section);
    }
    return beats * 60 / Tempo;
}

Tape Music::Render(Orchestra& pOrchestra) const {
    // The chords of each section, two halves a bar.
    std::map<std::string, std::vector<Chord>> chords;
    for (const auto& [name, section] : Sections) {
        for (const std::string& bar : WordsOf(section.at("chords"))) {
            const size_t plus = bar.find('+');
            // A bar always gives two entries, a single chord twice, because PlayPart counts in
            // half bars.
            chords[name].push_back(ChordOf(bar.substr(0, plus)));
            chords[name].push_back(ChordOf(plus == bar.npos ? bar : bar.substr(plus + 1)));
        }
    }
    Tape tape(static_cast<size_t>(Seconds() * Rate));
    Dice dice;
    float begin = 0;
    for (const std::string& name : WordsOf(Form)) {
        for (const auto& [part, pattern] : Sections.at(name)) {
            if (part != "chords") {
                PlayPart(Parts.at(part), pattern, chords.at(name), begin, BeatsOf(name), pOrchestra, dice, tape);
            }
        }
        begin += BeatsOf(name);
    }
    tape.Reverberate(Size);
    return tape;
}

void Music::PlayPart(const Part& pPart, const std::string& pPattern, const std::vector<Chord>& pChords, float pBegin,
                     float pBeats, Orchestra& pOrchestra, Dice& pDice, Tape& pTape) const {
    const float beat = 60 / Tempo;
    const int from = PitchOf(pPart.From);
    float steps = 0, loudness = 0;
    const std::vector<Sign> signs = SignsOf(pPattern, &steps);
    // Measured once, at the pitch of From and for one beat; the notes of the part then share this
    // value.
    const std::vector<Layer>& instrument = pOrchestra.Find(pPart.Instrument, from, beat, loudness);
    // The pattern goes on and on until the section ends.
    for (float start = 0; start < pBeats && steps > 0; start += steps * pPart.Step) {
        for (const Sign& sign : signs) {
            const float at = start + sign.Begin * pPart.Step;
            // Signs are in the order of time, so those after this one would be too late as well.
            if (at >= pBeats) {
                break;
            }
            // Odd steps, counted from the beginning of the pattern, are late, but only where a
            // step is half a beat or less. With a step of 0.5 and a Swing of 0.2 they come 0.1
            // beats later.
            const bool isLate = static_cast<int>(sign.Begin) % 2 == 1 && pPart.Step <= 0.5f;
            // No hand is quite even.
            float time = (pBegin + at + (isLate ? Swing * pPart.Step : 0)) * beat + 0.004f * (1 + pDice.Roll());
            const float volume = pPart.Volume + sign.Volume + pDice.Roll() - loudness;
            // Two entries a bar: with 4 beats, at = 5 gives 2.5 and so the entry 2, the first half
            // of the second bar. As at is below pBeats, the index stays within the section. A held
            // note keeps the chord it began with.
            const Chord& chord = pChords[static_cast<size_t>(2 * at / static_cast<float>(Beats))];
            for (const int pitch : PitchesOf(sign.Text, chord, from, pPart.ByRoot)) {
                Sounds::Play(instrument,
                             {time, sign.Steps * pPart.Step * beat, FrequencyOf(static_cast<float>(pitch)), volume,
                              pPart.Pan, pPart.Room},
                             pDice, pTape);
                time += 0.012f;  // chords are strummed
            }
        }
    }
}

}  // namespace Sounds
