/*
 * Computes a sound from a written recipe. Read turns the tune of each voice into notes with a
 * frequency and a beginning, and only when all are known can it size the buffer. Play then adds
 * the notes into it one by one, so voices that overlap sum up. Noise is made sample by sample, the
 * other waves come from tables that are built once.
 */
#include "engine/audio/Sound.h"

#include "engine/core/Data.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <sstream>

namespace Engine {
namespace {

enum class Wave { Sine, Bell, Triangle, Square, Noise };

struct Voice {
    Wave Form = Wave::Sine;
    std::string Tune;
    float Start = 0;
    float Step = 0.1f;  ///< from note to note
    float Attack = 0.004f;
    float Decay = 0.1f;  ///< until a third is left
    float Slide = 0;     ///< half tones up while it decays
    float Volume = 0.5f;

    void Describe(Fields& pFields) {
        pFields("wave", Form, {"sine", "bell", "triangle", "square", "noise"});
        pFields("tune", Tune);
        pFields("start", Start);
        pFields("step", Step);
        pFields("attack", Attack);
        pFields("decay", Decay);
        pFields("slide", Slide);
        pFields("volume", Volume);
        // Play divides by Attack and Decay, and turns the beginning of a note into an unsigned
        // index, so it must not be negative.
        pFields.Check(Start >= 0 && Step > 0 && Attack > 0 && Decay > 0 && Decay <= 10, "has a time out of range");
    }
    /// Until nothing of a note is heard.
    float Tail() const { return Attack + 6 * Decay; }
};

struct Recipe {
    float Length = 0;
    std::vector<Voice> Voices;

    void Describe(Fields& pFields) {
        pFields("length", Length);
        pFields("voices", Voices);
        pFields.Check(Length >= 0 && Length <= 120, "has a length out of range");
    }
};

/// In hertz.
float FrequencyOf(const std::string& pNote) {
    // The place of a letter is its half tone above C, and the blanks are the sharps: D is 2, F is
    // 5, B is 11.
    static constexpr std::string_view Names = "C D EF G A B";
    const size_t tone = Names.find(pNote[0]);
    const bool sharp = pNote.size() == 3 && pNote[1] == '#';
    const char octave = pNote.back();
    if (pNote[0] == ' ' || tone == std::string_view::npos || pNote.size() != (sharp ? 3 : 2) || octave < '0' ||
        octave > '8') {
        throw std::runtime_error("There is no note " + pNote);
    }
    const int halfTones = static_cast<int>(tone) + sharp + 12 * (octave - '0');
    // A4 is 9 + 12 * 4 = 57 and gives 440; C5 is 60 and gives about 523.
    return 440 * std::exp2(static_cast<float>(halfTones - 57) / 12);
}

/// One swing of a wave.
using Swing = std::array<float, 2048>;

const Swing& SwingOf(Wave pForm) {
    // In the order of Wave. Noise has no table, so its value must not be used as an index here.
    static const std::array<Swing, 4> sSwings = [] {
        std::array<Swing, 4> swings;
        for (size_t i = 0; i < std::tuple_size_v<Swing>; ++i) {
            const float phase = static_cast<float>(i) / std::tuple_size_v<Swing>;
            const auto sine = [&](float pTimes) { return std::sin(2 * std::numbers::pi_v<float> * pTimes * phase); };
            swings[0][i] = sine(1);
            swings[1][i] = 0.65f * sine(1) + 0.25f * sine(2) + 0.1f * sine(5);
            swings[2][i] = phase < 0.5f ? 4 * phase - 1 : 3 - 4 * phase;
            swings[3][i] = phase < 0.5f ? 0.5f : -0.5f;
        }
        return swings;
    }();
    return sSwings[static_cast<size_t>(pForm)];
}

/// Adds a note; what lies beyond the end goes to the beginning.
void Play(const Voice& pVoice, float pFrequency, float pBegin, std::vector<float>& pSamples) {
    const auto count = static_cast<size_t>(pVoice.Tail() * Sound::Rate);
    // The remainder needs a buffer that is not empty; Read sees to that.
    size_t at = static_cast<size_t>(pBegin * Sound::Rate) % pSamples.size();
    const bool isNoise = pVoice.Form == Wave::Noise;
    const Swing& swing = SwingOf(isNoise ? Wave::Sine : pVoice.Form);
    float phase = 0, noise = 0, level = pVoice.Volume;
    const float fade = std::exp(-1.0f / Sound::Rate / pVoice.Decay);
    // The factor for one sample: a slide of 12 with a decay of 0.1 doubles the frequency in 3200
    // samples.
    const float bend = std::exp2(pVoice.Slide / 12 / pVoice.Decay / Sound::Rate);
    uint32_t random = 1;  // the same noise each time
    for (size_t i = 0; i < count; ++i) {
        float value = 0;
        if (isNoise) {
            random = random * 1664525 + 1013904223;
            // The upper 24 bits, brought to the range from -1 to just below 1.
            const float white = static_cast<float>(random >> 8) / (1 << 23) - 1;
            // Follows the white noise the faster the higher the note is, so low notes sound
            // duller. The limit of 1 keeps it from overshooting.
            noise += (white - noise) * std::min(pFrequency * 6 / Sound::Rate, 1.0f);
            value = noise;
        } else {
            phase += pFrequency / Sound::Rate;
            // Taking off one swing is enough, because the frequency stays below half the rate. So
            // phase is below 1 and the index within the table.
            phase -= phase >= 1;
            value = swing[static_cast<size_t>(phase * std::tuple_size_v<Swing>)];
        }
        pFrequency = std::min(pFrequency * bend, Sound::Rate * 0.45f);
        const float rise = std::min(static_cast<float>(i) / (pVoice.Attack * Sound::Rate), 1.0f);
        pSamples[at] += value * rise * level;
        level *= fade;
        at = at + 1 == pSamples.size() ? 0 : at + 1;
    }
}

}  // namespace

std::shared_ptr<Sound> Sound::Read(const std::string& pBytes, const std::string& pAddress) {
    const auto recipe = DataFile(pBytes, pAddress).Root().As<Recipe>();
    struct Note {
        // Points into the recipe, whose voices must stay in place until the notes are played.
        const Voice* By;
        float Frequency, Begin;
    };
    std::vector<Note> notes;
    float end = 0;
    for (const Voice& voice : recipe.Voices) {
        std::istringstream tune(voice.Tune);
        float begin = voice.Start;
        // A rest moves the time on too: "C5 - G5" with a step of 0.1 begins its notes at 0 and
        // 0.2.
        for (std::string note; tune >> note; begin += voice.Step) {
            if (note != "-") {
                notes.push_back({&voice, FrequencyOf(note), begin});
                // The latest end counts, which need not be that of the last voice.
                end = std::max(end, begin + voice.Tail());
            }
        }
    }
    if (notes.empty()) {
        throw std::runtime_error(pAddress + " has no notes");
    }
    auto sound = std::make_shared<Sound>();
    // The one sample more keeps the buffer from being empty even for a tiny length.
    sound->Samples.resize(static_cast<size_t>((recipe.Length > 0 ? recipe.Length : end) * Rate) + 1);
    for (const Note& note : notes) {
        Play(*note.By, note.Frequency, note.Begin, sound->Samples);
    }
    return sound;
}

}  // namespace Engine
