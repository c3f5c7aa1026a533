#pragma once

#include "engine/core/Data.h"

#include <cmath>
#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace Sounds {

constexpr int Rate = 32000;  ///< samples a second

/// A source of chance that gives the same numbers at each build.
class Dice {
public:
    explicit Dice(uint32_t pSeed = 1) : mState(pSeed * 2654435761u + 1) {}
    /// A number from -1 to 1.
    float Roll() {
        mState = mState * 1664525 + 1013904223;
        return static_cast<float>(mState >> 8) / (1 << 23) - 1;
    }

private:
    uint32_t mState;
};

/// What is being made: two channels, and what of it goes into the room. With a length it is a circle, so that what
/// still sounds at the end goes on at the beginning.
struct Tape {
    explicit Tape(size_t pLength = 0) : IsLoop(pLength > 0), Left(pLength), Right(pLength), Room(pLength) {}
    bool IsLoop;
    std::vector<float> Left, Right, Room;

    /// pPan from -1, left, to 1.
    void Add(const std::vector<float>& pSamples, float pSeconds, float pVolume, float pPan, float pRoom);
    /// Both channels as one.
    std::vector<float> Middle() const;
    /// Lets the room answer. pSize from 0, a chamber, to 1, a hall.
    void Reverberate(float pSize);
};

enum class Wave { Sine, Triangle, Saw, Square, Noise, Modes, Pluck };
enum class Filter { None, Low, High, Band };

/// One of the things that sound together in an instrument. Times are in seconds, volumes in decibels, pitches in half
/// tones, and filters follow the note: their cut is a multiple of its frequency.
struct Layer {
    Wave Form = Wave::Sine;
    /// Modes of bodies that are struck: each a multiple of the frequency, its share and how long it lasts beside Decay.
    std::vector<std::array<float, 3>> Modes;
    float Volume = 0;
    float Pitch = 0;
    float Delay = 0;
    float Attack = 0.002f;
    float Decay = 0.3f;  ///< until a third is left
    float Sustain = 0;   ///< the share that stays for as long as the note is held
    float Release = 0.08f;
    std::array<float, 3> Bend = {0, 0, 1};   ///< the pitch goes from here to there within a time
    std::array<float, 2> Vibrato = {5, 0};   ///< times a second, half tones
    std::array<float, 2> Tremolo = {5, 0};   ///< times a second, share
    std::array<float, 3> Fm = {1, 0, 0.2f};  ///< a second wave's multiple, its strength and decay
    int Voices = 1;
    float Detune = 12;  ///< between the outermost voices, in hundredths of a half tone
    Filter Shape = Filter::None;
    std::array<float, 3> Cut = {1, 1, 1};  ///< from here to there within a time
    float Resonance = 0.7f;
    float Drive = 0;
    std::array<float, 3> Grains = {1, 0, 0};  ///< so many small ones strewn over a time and over half tones

    void Describe(Engine::Fields& pFields);
};

/// A timbre by its layers.
using Instruments = std::map<std::string, std::vector<Layer>>;

struct Note {
    float Begin, Seconds, Frequency;
    float Volume = 0, Pan = 0, Room = 0;
};

void Play(const std::vector<Layer>& pInstrument, const Note& pNote, Dice& pDice, Tape& pTape);

/// How loud the loudest fifth of a second is, in decibels. What lies below pLowest counts little: a phone's small
/// speaker hardly lets it be heard.
constexpr float PhoneLowest = 400, EarLowest = 70;
float LoudnessOf(const std::vector<float>& pSamples, float pLowest = PhoneLowest);
/// The loudness of a single note.
float LoudnessOf(const std::vector<Layer>& pInstrument, float pFrequency, float pSeconds, float pLowest);

inline float FromDecibels(float pDecibels) {
    return std::pow(10.0f, pDecibels / 20);
}

}  // namespace Sounds
