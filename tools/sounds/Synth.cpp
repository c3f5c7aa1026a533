/*
 * Makes the samples of notes from layers, mixes them on a tape and measures how loud they are.
 * Play calls Render for each grain and voice of a layer; there Strike, Pluck or Swing makes the
 * raw wave and sets its length, and filter, drive and Shape then change it in place. Tape::Add
 * puts the result on the left, right and room channels. Tape::Reverberate reads the room channel
 * and adds its echoes to the other two, so notes added later would have none.
 */
#include "tools/sounds/Synth.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Sounds {
namespace {

constexpr float Pi = std::numbers::pi_v<float>;
constexpr float Silence = 7;  // after so many times its decay nothing is heard

// Goes from the first value to the second in the seconds of the third, then stays there: {12, 0,
// 0.1} is 6 after 0.05 seconds. The lower bound keeps a time of 0 from dividing by zero.
float Glide(const std::array<float, 3>& pWay, float pSeconds) {
    return pWay[0] + (pWay[1] - pWay[0]) * std::min(pSeconds / std::max(pWay[2], 0.001f), 1.0f);
}

/// Passes what lies below, above or around a frequency.
class StateFilter {
public:
    void Tune(float pFrequency, float pResonance) {
        // The tangent grows without end towards half the rate, hence the upper bound. Tune leaves
        // mFirst and mSecond alone, so Pass can tune again in the middle of a sound without a
        // break.
        const float g = std::tan(Pi * std::clamp(pFrequency, 20.0f, Rate * 0.45f) / Rate);
        mDamping = 1 / pResonance;
        mA = 1 / (1 + g * (g + mDamping));
        mB = g * mA;
        mC = g * mB;
    }
    float operator()(float pIn, Filter pShape) {
        const float rest = pIn - mSecond;
        const float band = mA * mFirst + mB * rest;
        const float low = mSecond + mB * mFirst + mC * rest;
        // The two states carry over to the next sample, so a filter serves one signal only and has
        // to see its samples in order.
        mFirst = 2 * band - mFirst;
        mSecond = 2 * low - mSecond;
        switch (pShape) {
            case Filter::Low: return low;
            case Filter::High: return pIn - mDamping * band - low;
            // The damping evens out the peak: at its own frequency the band passes at the same
            // strength whatever the resonance.
            case Filter::Band: return mDamping * band;
            case Filter::None: break;
        }
        return pIn;
    }

private:
    float mA = 0, mB = 0, mC = 0, mDamping = 1, mFirst = 0, mSecond = 0;
};

/// Smooths the step of a wave, so that it has no tones of its own.
float Smooth(float pPhase, float pStep) {
    // Rounds off one sample's step on either side of the jump at phase 0. There it returns -1, and
    // just before it nearly 1, so the saw, which would leap from 1 to -1, meets at 0. pStep must
    // be below 0.5 to keep both sides apart.
    if (pPhase < pStep) {
        const float t = pPhase / pStep;
        return t + t - t * t - 1;
    }
    if (pPhase > 1 - pStep) {
        const float t = (pPhase - 1) / pStep;
        return t * t + t + t + 1;
    }
    return 0;
}

float ValueAt(float pPhase, float pStep, Wave pForm) {
    switch (pForm) {
        case Wave::Triangle: return pPhase < 0.5f ? 4 * pPhase - 1 : 3 - 4 * pPhase;
        case Wave::Saw: return 0.6f * (2 * pPhase - 1 - Smooth(pPhase, pStep));
        case Wave::Square: {
            // A square also jumps in the middle of its period; half is the phase counted from that
            // jump.
            const float half = pPhase < 0.5f ? pPhase + 0.5f : pPhase - 0.5f;
            return 0.6f * ((pPhase < 0.5f ? 1.0f : -1.0f) + Smooth(pPhase, pStep) - Smooth(half, pStep));
        }
        default: return std::sin(2 * Pi * pPhase);
    }
}

/// High notes of struck and plucked things are shorter.
float DecayAt(const Layer& pLayer, float pFrequency) {
    // At 440 Hz the decay is as given, at 110 Hz about 1.74 times and at 1760 Hz about 0.57 times
    // as long.
    return pLayer.Decay * std::clamp(std::pow(440 / pFrequency, 0.4f), 0.3f, 2.5f);
}

std::vector<float> Strike(const Layer& pLayer, float pFrequency) {
    const float decay = DecayAt(pLayer, pFrequency);
    float longest = 0;
    for (const auto& mode : pLayer.Modes) {
        longest = std::max(longest, mode[2]);
    }
    std::vector<float> samples(static_cast<size_t>(Silence * decay * longest * Rate));
    for (const auto& [multiple, share, lasts] : pLayer.Modes) {
        const float turn = 2 * Pi * pFrequency * multiple / Rate;
        // Modes above 0.45 of the rate are left out, since near and beyond half the rate they
        // would come back as wrong, lower tones.
        if (turn > 0.9f * Pi) {
            continue;
        }
        const float fade = std::exp(-1 / (decay * lasts * Rate));
        // A fading sine made from its last two values, with no sine for each sample: value runs
        // through share * fade^n * sin((n + 1) * turn). The exchange below needs the old value and
        // the old last together.
        const float a = 2 * fade * std::cos(turn), b = fade * fade;
        float last = 0, value = share * std::sin(turn);
        for (float& sample : samples) {
            sample += value;
            last = std::exchange(value, a * value - b * last);
        }
    }
    return samples;
}

std::vector<float> Pluck(const Layer& pLayer, float pFrequency, Dice& pDice) {
    constexpr float Damping = 0.18f;  // of the string's overtones
    const float decay = DecayAt(pLayer, pFrequency);
    // The damping in the loop delays the wave by about this fraction of a sample, which is taken
    // off so that the string stays in tune.
    const float period = Rate / pFrequency - Damping;
    const auto whole = static_cast<size_t>(period);
    const float part = period - static_cast<float>(whole);

    std::vector<float> string(whole + 1);
    float soft = 0, mean = 0, highest = 0;
    for (float& point : string) {
        soft += (pDice.Roll() - soft) * std::min(pLayer.Cut[0] * pFrequency * 6 / Rate, 1.0f);
        point = soft;
        mean += soft / static_cast<float>(string.size());
    }
    // Without this a constant offset would go round in the string as if it were a tone. Dividing
    // by the highest point then gives each pluck the same peak, whatever the dice gave.
    for (float& point : string) {
        point -= mean;
        highest = std::max(highest, std::abs(point));
    }
    for (float& point : string) {
        point /= highest;
    }

    std::vector<float> samples(static_cast<size_t>(Silence * decay * Rate));
    // The loss of one round. There are pFrequency rounds in a second, so after decay seconds 1/e
    // is left at any pitch.
    const float fade = std::exp(-1 / (decay * pFrequency));
    float last = 0;
    for (size_t at = 0; float& sample : samples) {
        const size_t next = at + 1 == string.size() ? 0 : at + 1;
        // string[at] is whole + 1 samples old and string[next] whole samples. Mixing them gives
        // the delay between: for a period of 100.3, 0.7 of the one 100 samples old and 0.3 of the
        // one 101 old.
        sample = string[next] * (1 - part) + string[at] * part;
        string[at] = fade * ((1 - Damping) * sample + Damping * last);
        last = sample;
        at = next;
    }
    return samples;
}

std::vector<float> Swing(const Layer& pLayer, float pFrequency, float pHeld, Dice& pDice) {
    const bool isHeld = pLayer.Sustain > 0;
    // Only with a sustain does pHeld matter; otherwise the note runs through its attack and decay,
    // however long it is written.
    const float end = isHeld ? pHeld + Silence * pLayer.Release : pLayer.Attack + Silence * pLayer.Decay;
    std::vector<float> samples(static_cast<size_t>(end * Rate));
    float phase = 0.5f + pDice.Roll() / 2;
    // Several voices begin at phases of their own, a single one at 0. The dice are rolled in both
    // cases.
    phase = pLayer.Voices > 1 ? phase : 0;
    float other = 0;
    for (size_t i = 0; i < samples.size(); ++i) {
        if (pLayer.Form == Wave::Noise) {
            samples[i] = pDice.Roll();
            continue;
        }
        const float time = static_cast<float>(i) / Rate;
        const float bend = Glide(pLayer.Bend, time) +
                           pLayer.Vibrato[1] * std::min(time * 3, 1.0f) * std::sin(2 * Pi * pLayer.Vibrato[0] * time);
        // The part of a period that one sample takes. The bound also keeps it below the 0.5 that
        // Smooth needs. Adding it up, instead of multiplying by time, lets the pitch bend without
        // jumps.
        const float step = std::min(pFrequency * std::exp2(bend / 12) / Rate, 0.45f);
        phase += step;
        phase -= std::floor(phase);
        float shift = 0;
        if (pLayer.Fm[1] > 0) {
            other += step * pLayer.Fm[0];
            other -= std::floor(other);
            // Fm holds the multiple of the note's frequency, the depth in radians and the seconds
            // of its decay. The shift goes into at and not into phase, so it doesn't add up.
            shift = pLayer.Fm[1] * std::exp(-time / pLayer.Fm[2]) * std::sin(2 * Pi * other) / (2 * Pi);
        }
        const float at = phase + shift;
        samples[i] = ValueAt(at - std::floor(at), step, pLayer.Form);
    }
    return samples;
}

/// How loud a note is in the course of its life.
void Shape(const Layer& pLayer, float pHeld, std::vector<float>& pSamples) {
    // Strike and Pluck have their decay in the samples already; a second one here would shorten
    // them. Only attack and tremolo work on them, and they ring on after pHeld.
    const bool decays = pLayer.Form != Wave::Modes && pLayer.Form != Wave::Pluck;
    const float fade = std::exp(-1 / (pLayer.Decay * Rate)), release = std::exp(-1 / (pLayer.Release * Rate));
    float level = 1, end = 1;
    for (size_t i = 0; i < pSamples.size(); ++i) {
        const float time = static_cast<float>(i) / Rate;
        float volume = std::min(time / std::max(pLayer.Attack, 0.0005f), 1.0f);
        if (decays && time > pLayer.Attack) {
            level *= fade;
        }
        if (pLayer.Sustain > 0 && time > pHeld) {
            end *= release;
        }
        if (decays) {
            // Falls from 1 towards the sustain: with 0.2 and a level of 0.5 it is 0.2 + 0.8 * 0.5
            // = 0.6.
            volume *= (pLayer.Sustain + (1 - pLayer.Sustain) * level) * end;
        }
        volume *= 1 - pLayer.Tremolo[1] * (0.5f + 0.5f * std::sin(2 * Pi * pLayer.Tremolo[0] * time));
        pSamples[i] *= volume;
    }
}

void Pass(const Layer& pLayer, float pFrequency, std::vector<float>& pSamples) {
    StateFilter filter;
    for (size_t i = 0; i < pSamples.size(); ++i) {
        // Cut is in multiples of the note's frequency and may glide, so the filter follows it, but
        // only each 32 samples to save the tangent.
        if (i % 32 == 0) {
            filter.Tune(pFrequency * Glide(pLayer.Cut, static_cast<float>(i) / Rate), pLayer.Resonance);
        }
        pSamples[i] = filter(pSamples[i], pLayer.Shape);
    }
}

std::vector<float> Render(const Layer& pLayer, float pFrequency, float pHeld, Dice& pDice) {
    std::vector<float> samples = pLayer.Form == Wave::Modes   ? Strike(pLayer, pFrequency)
                                 : pLayer.Form == Wave::Pluck ? Pluck(pLayer, pFrequency, pDice)
                                                              : Swing(pLayer, pFrequency, pHeld, pDice);
    if (pLayer.Shape != Filter::None) {
        Pass(pLayer, pFrequency, samples);
    }
    // Comes before Shape, for after it the quiet end of a note would be raised against its loud
    // beginning. The division keeps 1 at 1: with a Drive of 1, 0.5 becomes about 0.79.
    if (pLayer.Drive > 0) {
        for (float& sample : samples) {
            sample = std::tanh(sample * (1 + pLayer.Drive)) / std::tanh(1 + pLayer.Drive);
        }
    }
    Shape(pLayer, pHeld, samples);
    return samples;
}

/// One delay of the room, with its walls.
struct Wall {
    std::vector<float> Line;
    size_t At = 0;
    float Dull = 0;
    // The oldest value, at the place that Put writes next, so it has to be read before Put.
    float Next() const { return Line[At]; }
    void Put(float pValue) {
        Line[At] = pValue;
        At = (At + 1) % Line.size();
    }
};

}  // namespace

void Layer::Describe(Engine::Fields& pFields) {
    pFields("wave", Form);
    pFields("modes", Modes);
    pFields("volume", Volume);
    pFields("pitch", Pitch);
    pFields("delay", Delay);
    pFields("attack", Attack);
    pFields("decay", Decay);
    pFields("sustain", Sustain);
    pFields("release", Release);
    pFields("bend", Bend);
    pFields("vibrato", Vibrato);
    pFields("tremolo", Tremolo);
    pFields("fm", Fm);
    pFields("voices", Voices);
    pFields("detune", Detune);
    pFields("filter", Shape);
    pFields("cut", Cut);
    pFields("resonance", Resonance);
    pFields("drive", Drive);
    pFields("grains", Grains);
    pFields.Check(Decay > 0 && Decay <= 10 && Release > 0 && Voices > 0 && Resonance > 0, "has a value out of range");
    pFields.Check((Form == Wave::Modes) == !Modes.empty(), "needs modes if struck, and only then");
}

void Tape::Add(const std::vector<float>& pSamples, float pSeconds, float pVolume, float pPan, float pRoom) {
    auto at = static_cast<size_t>(std::max(pSeconds, 0.0f) * Rate);
    if (!IsLoop && Left.size() < at + pSamples.size()) {
        for (auto* channel : {&Left, &Right, &Room}) {
            channel->resize(at + pSamples.size());
        }
    }
    // From 0 at the left to a quarter turn at the right. The squares of both shares add up to 1,
    // so a sound keeps its power wherever it is; in the middle each side gets 0.707.
    const float angle = (pPan + 1) * Pi / 4;
    const float left = pVolume * std::cos(angle), right = pVolume * std::sin(angle), room = pVolume * pRoom;
    // On a loop, what runs over the end goes on at the beginning, here and in the step below.
    at %= Left.size();
    for (const float sample : pSamples) {
        Left[at] += left * sample;
        Right[at] += right * sample;
        Room[at] += room * sample;
        at = at + 1 == Left.size() ? 0 : at + 1;
    }
}

std::vector<float> Tape::Middle() const {
    std::vector<float> middle(Left.size());
    std::ranges::transform(Left, Right, middle.begin(),
                           [](float pLeft, float pRight) { return (pLeft + pRight) * 0.7071f; });
    return middle;
}

void Tape::Reverberate(float pSize) {
    // Eight delays that feed each other, on each way losing highs first. A circle goes round twice: the second time
    // what the end of the first has left is there.
    constexpr std::array Lengths = {1129, 1291, 1499, 1693, 1901, 2063, 2287, 2473};
    const float lasts = 0.35f + 2.2f * pSize;
    std::array<Wall, 8> walls;
    std::array<float, 8> keeps;
    for (size_t i = 0; i < walls.size(); ++i) {
        const float length = static_cast<float>(Lengths[i]) * (0.35f + 0.65f * pSize);
        walls[i].Line.resize(static_cast<size_t>(length));
        // After lasts seconds each wall has fallen to a thousandth, or by 60 decibels; longer ones
        // lose more on each way to keep pace. For a pSize of 0.5 that takes 1.45 seconds.
        keeps[i] = std::pow(10.0f, -3 * length / (lasts * Rate));
    }
    if (!IsLoop) {
        for (auto* channel : {&Left, &Right, &Room}) {
            channel->resize(channel->size() + static_cast<size_t>(lasts * Rate));
        }
    }
    for (int round = IsLoop ? 0 : 1; round < 2; ++round) {
        for (size_t at = 0; at < Room.size(); ++at) {
            float sum = 0;
            std::array<float, 8> heard;
            for (size_t i = 0; i < walls.size(); ++i) {
                walls[i].Dull += (walls[i].Next() - walls[i].Dull) * 0.55f;
                heard[i] = walls[i].Dull * keeps[i];
                sum += heard[i];
            }
            for (size_t i = 0; i < walls.size(); ++i) {
                // Taking a quarter of the sum from each of the eight mixes them without changing
                // their total energy, so only keeps and Dull let the echo fade. That holds only if
                // heard and sum are complete before the first Put, hence two loops.
                walls[i].Put(Room[at] * (i % 2 ? -0.5f : 0.5f) + heard[i] - sum / 4);
            }
            if (round == 1) {
                Left[at] += heard[0] - heard[2] + heard[4] - heard[6];
                Right[at] += heard[1] - heard[3] + heard[5] - heard[7];
            }
        }
    }
}

void Play(const std::vector<Layer>& pInstrument, const Note& pNote, Dice& pDice, Tape& pTape) {
    for (const Layer& layer : pInstrument) {
        const auto grains = std::max(1, static_cast<int>(layer.Grains[0]));
        for (int i = 0; i < grains; ++i) {
            // Most of them at the beginning, the later ones softer.
            const float late = i == 0 ? 0 : std::pow(0.5f + pDice.Roll() / 2, 1.5f);
            const float pitch = layer.Pitch + (i == 0 ? 0 : layer.Grains[2] * pDice.Roll() / 2);
            const float begin = pNote.Begin + layer.Delay + late * layer.Grains[1];
            // Voices that differ in phase and pitch add up in power, so four of them are divided
            // by 2 to be about as loud as one.
            const float volume =
                FromDecibels(pNote.Volume + layer.Volume - 14 * late) / std::sqrt(static_cast<float>(layer.Voices));
            for (int voice = 0; voice < layer.Voices; ++voice) {
                const float side =
                    layer.Voices == 1 ? 0 : 2 * static_cast<float>(voice) / static_cast<float>(layer.Voices - 1) - 1;
                // Detune is the width between the outer voices in hundredths of a half tone: with
                // 10 they lie 5 below and 5 above.
                const float frequency = pNote.Frequency * std::exp2((pitch + side * layer.Detune / 200) / 12);
                pTape.Add(Render(layer, frequency, pNote.Seconds, pDice), begin, volume,
                          std::clamp(pNote.Pan + 0.6f * side, -1.0f, 1.0f), pNote.Room);
            }
        }
    }
}

// Plays a note on a tape of its own and measures it without the room, as Middle takes only left
// and right.
float LoudnessOf(const std::vector<Layer>& pInstrument, float pFrequency, float pSeconds, float pLowest) {
    Tape tape;
    Dice dice;
    Play(pInstrument, {0, pSeconds, pFrequency}, dice, tape);
    return LoudnessOf(tape.Middle(), pLowest);
}

float LoudnessOf(const std::vector<float>& pSamples, float pLowest) {
    constexpr size_t Window = Rate / 5;
    StateFilter speaker, ear;
    // What lies below pLowest hardly counts, and what lies well above 1500 Hz counts up to 1.6
    // times, about 4 decibels more.
    speaker.Tune(pLowest, 0.7f);
    ear.Tune(1500, 0.7f);
    std::vector<float> powers(pSamples.size() + Window);
    double sum = 0, loudest = 1e-10;
    for (size_t i = 0; i < powers.size(); ++i) {
        if (i < pSamples.size()) {
            const float heard = speaker(pSamples[i], Filter::High);
            const float value = heard + 0.6f * ear(heard, Filter::High);
            powers[i] = value * value;
        }
        // A running sum over the last fifth of a second. A steady sound of a quarter of that
        // length fills a quarter of the window and so measures 6 decibels less.
        sum += powers[i] - (i >= Window ? powers[i - Window] : 0);
        loudest = std::max(loudest, sum / Window);
    }
    // The 1e-10 that loudest starts from makes silence -100 decibels, where the logarithm of 0
    // would be infinite.
    return static_cast<float>(10 * std::log10(loudest));
}

}  // namespace Sounds
