#pragma once

#include "tools/sounds/Synth.h"

// What instruments play is written sign by sign, each a step after the other:
//
//     C5 Eb5 F#5     notes, from C0 to B9
//     1 2 3 4        the tones of the chord, counted upwards; beyond the last one they go on an octave higher
//     *              the whole chord
//     x              what has no pitch, such as drums
//     . -            a rest; the last one is held on
//     !C5 ?C5        louder, softer; also twice
//     |              nothing, for the eye
namespace Sounds {

/// The instruments by their names. At the volume 0 all are equally loud.
class Orchestra {
public:
    explicit Orchestra(Instruments pInstruments, float pLowest)
        : mInstruments(std::move(pInstruments)), mLowest(pLowest) {}

    /// pLoudness is that of its notes near pPitch, in decibels.
    const std::vector<Layer>& Find(const std::string& pName, int pPitch, float pSeconds, float& pLoudness);

private:
    Instruments mInstruments;
    float mLowest;  ///< what is heard, see LoudnessOf
    std::map<std::pair<std::string, int>, float> mLoudness;
};

/// A sound of a moment, as its file describes it.
///
///     "glass_break": { "step": 0.04, "play": { "glass": "C6 E6 !G6", "shards": "C7" }, "sounds": "BottleEli1" }
struct Effect {
    float Step = 0.08f;                       ///< seconds from note to note
    std::map<std::string, std::string> Play;  ///< what each instrument plays
    float Level = 0;                          ///< decibels beside a usual sound
    float Room = 0.1f, Size = 0.1f;           ///< what of it goes into which room
    float Length = 0;                         ///< of one that goes on and on, in seconds
    std::vector<float> Variants = {0};        ///< half tones; of several one is drawn at each play
    int Most = 3;                             ///< so many at the same time
    std::string Sounds;  ///< the names that are heard so, "CrabMove CrabCollect:5"; a number of half tones changes it.
    ///< "Hit_02" is the second variation, and "Hit_01" and the like stand for each other.

    void Describe(Engine::Fields& pFields);
    /// Variations have other seeds, too.
    Tape Render(Orchestra& pOrchestra, float pHalfTones, uint32_t pSeed) const;
};

struct Chord;

/// A piece of music, which begins anew when it ends. Its sections have chords and what the parts play to them:
///
///     "parts": { "bass": { "instrument": "bass", "from": "C2" } },
///     "sections": { "A": { "chords": "C Am F+G", "bass": "1 - 5 -" } },
///     "form": "A A"
///
/// "F+G" are two chords in one bar; a part's pattern goes on and on until its section ends.
struct Music {
    struct Part {
        std::string Instrument;
        std::string From = "C5";  ///< its chords' tones are numbered from here up
        bool ByRoot = false;      ///< 1 is the chord's root, wherever that lies
        float Step = 0.5f;        ///< beats from note to note
        float Volume = 0, Pan = 0, Room = 0.2f;
        void Describe(Engine::Fields& pFields);
    };
    float Tempo = 100;  ///< beats a minute
    int Beats = 4;      ///< of a bar
    float Swing = 0;    ///< how much later every second note comes, 0 to 0.4
    float Level = 0;    ///< decibels beside the usual
    float Size = 0.5f;  ///< of the room
    std::vector<int> Bgms;
    std::map<std::string, Part> Parts;
    std::map<std::string, std::map<std::string, std::string>> Sections;
    std::string Form;

    void Describe(Engine::Fields& pFields);
    Tape Render(Orchestra& pOrchestra) const;
    float Seconds() const;

private:
    float BeatsOf(const std::string& pSection) const;
    void PlayPart(const Part& pPart, const std::string& pPattern, const std::vector<Chord>& pChords, float pBegin,
                  float pBeats, Orchestra& pOrchestra, Dice& pDice, Tape& pTape) const;
};

}  // namespace Sounds
