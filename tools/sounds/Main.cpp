/*
 * Renders descriptions in JSON into audio clips and writes the game's data files that refer to
 * them. Given a single piece of music, it renders that to one stereo Ogg file; given a folder, it
 * works through effects, lands and vibrations in turn. Effects go through EffectMaker, which
 * renders each clip once, adds an entry to the shared AudioConfig for each sound and at the end
 * insists that no sound is left over. The configuration is written only after that check. Failures
 * travel as exceptions up to main, which prints them and returns 1.
 */
#include "audio/AudioConfig.h"
#include "audio/haptics/QsVibratorManager.h"
#include "engine/core/Files.h"
#include "engine/core/NamedEnum.h"
#include "ids/SoundIds.h"
#include "tools/sounds/Score.h"

#include <sndfile.hh>

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <set>
#include <stdexcept>

// sounds2data MUSIC.json CLIP.ogg: plays a piece of music onto a file.
// sounds2data FOLDER DATA:        makes the clips of all effects, the configuration of all music and sounds, the sounds
//                                 of the home world's lands, and the vibrations.

using namespace Sounds;
using Engine::DataFile;
namespace fs = std::filesystem;

namespace {

constexpr float UsualLoudness = -18, MusicLoudness = -23;  // in decibels, as LoudnessOf tells them
// The curve in SetLoudness approaches this peak but does not pass it, which leaves some room below
// full scale.
constexpr float HighestPeak = 0.89f;

void WriteText(const fs::path& pFile, const std::string& pText) {
    if (!Engine::WriteFile(pFile, pText)) {
        throw std::runtime_error("Cannot write " + pFile.string());
    }
}

// A file that cannot be read is parsed as empty text; the path goes along with it.
template <class T>
T Read(const fs::path& pFile) {
    return DataFile(Engine::ReadFile(pFile).value_or(""), pFile).Root().As<T>();
}

// The samples of several channels are interleaved, so their number has to be a multiple of
// pChannels. Missing folders are created first.
void Write(const fs::path& pFile, int pFormat, int pChannels, const std::vector<float>& pSamples) {
    fs::create_directories(pFile.parent_path());
    SndfileHandle file(pFile.string(), SFM_WRITE, pFormat, pChannels, Rate);
    double quality = 0.3;
    // The quality has to be set before the first samples are written.
    file.command(SFC_SET_VBR_ENCODING_QUALITY, &quality, sizeof quality);
    // Samples beyond full scale are held at the limit instead of wrapping around when they become
    // integers.
    file.command(SFC_SET_CLIPPING, nullptr, SF_TRUE);
    // The encoder wants to be fed in small pieces.
    constexpr sf_count_t Piece = 1 << 14;
    // These are single samples, not frames. A piece of 16384 is even, so a stereo frame is never
    // split: 40000 samples go out as 16384, 16384 and 7232.
    const auto count = static_cast<sf_count_t>(pSamples.size());
    for (sf_count_t at = 0; at < count; at += Piece) {
        const sf_count_t size = std::min(Piece, count - at);
        if (file.write(pSamples.data() + at, size) != size) {
            throw std::runtime_error("Cannot write " + pFile.string());
        }
    }
}

// The result is at least 1e-6, also for silence or no samples at all.
float PeakOf(const std::vector<float>& pSamples) {
    float peak = 1e-6f;
    for (const float sample : pSamples) {
        peak = std::max(peak, std::abs(sample));
    }
    return peak;
}

/// Makes it as loud as it is meant to be. What would not fit into a file, the first moment of a hit, is rounded off.
void SetLoudness(std::vector<float>& pSamples, float pLoudness, float pWanted) {
    constexpr float Round = 0.6f;
    // The difference in decibels becomes one factor for all samples: something measured at -30 and
    // wanted at -18 is raised by 12 decibels.
    const float volume = FromDecibels(pWanted - pLoudness);
    for (float& sample : pSamples) {
        sample *= volume;
        // Up to 0.6 a sample stays as it is. Above, tanh squeezes the excess into the remaining
        // 0.29, so 1.0 becomes about 0.86. The curve leaves 0.6 with the same slope, so there is
        // no kink, and copysign restores the sign.
        if (const float beyond = std::abs(sample) - Round; beyond > 0) {
            const float rest = HighestPeak - Round;
            sample = std::copysign(Round + rest * std::tanh(beyond / rest), sample);
        }
    }
}

void MakeMusic(const fs::path& pSource, const fs::path& pClip) {
    const auto music = Read<Music>(pSource);
    // The instruments lie beside the folder of the music: FOLDER/music/X.json uses
    // FOLDER/instruments.json.
    Orchestra orchestra(Read<Instruments>(pSource.parent_path().parent_path() / "instruments.json"), EarLowest);
    const Tape tape = music.Render(orchestra);
    std::vector<float> both;
    // Left and right alternate, as Write expects them. The loop counts by the left channel, so the
    // right one must be at least as long.
    for (size_t i = 0; i < tape.Left.size(); ++i) {
        both.push_back(tape.Left[i]);
        both.push_back(tape.Right[i]);
    }
    // The loudness is measured on the middle of both channels and gives one volume for the two,
    // which keeps the balance between them.
    SetLoudness(both, LoudnessOf(tape.Middle(), EarLowest), MusicLoudness + music.Level);
    Write(pClip, SF_FORMAT_OGG | SF_FORMAT_VORBIS, 2, both);
}

/// Cuts off what nobody hears any more.
void Trim(std::vector<float>& pSamples) {
    constexpr size_t Fade = Rate / 30;
    const float faint = PeakOf(pSamples) / 200;
    // Searches from the end for the last sample above a 200th of the peak. In silence there is
    // none, and heard is rend().
    const auto heard =
        std::find_if(pSamples.rbegin(), pSamples.rend(), [=](float pSample) { return std::abs(pSample) > faint; });
    // The distance to rend() counts the samples up to the last heard one: if that has index 4999,
    // 5000 stay, plus the fade. The minimum keeps a short clip from being lengthened with zeros.
    pSamples.resize(std::min(static_cast<size_t>(pSamples.rend() - heard) + Fade, pSamples.size()));
    // Runs backwards from the last sample, which becomes exactly zero, so the clip does not end
    // with a click. A clip shorter than the fade is faded over its whole length.
    for (size_t i = 0; i < std::min(Fade, pSamples.size()); ++i) {
        pSamples[pSamples.size() - 1 - i] *= static_cast<float>(i) / Fade;
    }
}

/// Which file holds each vibration.
struct VibrationFiles {
    std::string Platform = "Android";
    std::map<std::string, std::string> Configs, FallbackConfigs;
    FIELDS(Platform, Configs, FallbackConfigs)
};

// Ready holds for all effects of the file and ends up as NeedPreload of their sounds.
struct EffectFile {
    bool Ready = false;  ///< from the program's start
    std::map<std::string, Effect> Effects;
    void Describe(Engine::Fields& pFields) {
        pFields("ready", Ready);
        pFields("effects", Effects);
    }
};

/// Makes the clips of one description and tells which sounds play them.
class EffectMaker {
public:
    EffectMaker(Orchestra& pOrchestra, fs::path pFolder, Tolvar::AudioConfig& pConfig)
        : mOrchestra(pOrchestra), mFolder(std::move(pFolder)), mConfig(pConfig) {
        // Begins with every sound there is. Make takes out those it serves, and Finish complains
        // about what is left.
        Engine::VisitEnumerators<Tolvar::Sound::Id>([&](std::string_view pName, int pId) { mIds.emplace(pName, pId); });
    }

    // Sounds is a list of words, each a sound's name with an optional shift in half tones: for an
    // effect "tap", "Click:3" lets the sound Click play the clip "sound_tap_3".
    void Make(const std::string& pName, const Effect& pEffect, bool pReady) {
        // An effect that names no sounds still gets its clips, but no entry in the configuration.
        if (pEffect.Sounds.empty()) {
            MakeClips("sound_" + pName, pEffect, 0);
        }
        std::map<std::string, std::vector<int>> groups;
        std::istringstream words(pEffect.Sounds);
        for (std::string word; words >> word;) {
            // Without a colon, find gives npos; the minimum turns that into the word's length, so
            // that the name is the whole word and the shift is empty.
            const size_t colon = std::min(word.find(':'), word.size());
            const std::string sound = word.substr(0, colon), shift = word.substr(colon);
            // Extracting removes the name, so a sound that is named a second time, in whichever
            // effect, is refused like an unknown one.
            const auto id = mIds.extract(sound);
            if (!id) {
                throw std::runtime_error(pName + " names " + sound + ", which is no sound or has one already");
            }
            const std::string clip = "sound_" + pName + (shift.empty() ? "" : "_" + shift.substr(1));
            const float length = MakeClips(clip, pEffect, shift.empty() ? 0 : std::stof(shift.substr(1)));

            Tolvar::SoundConfig& config = mConfig.SoundConfigs.emplace_back();
            config.Sound = id.mapped();
            config.ClipName = clip;
            config.Loop = pEffect.Length > 0;
            config.NeedPreload = pReady;
            config.Volume = 1;
            config.Length = length;
            config.Enable = true;
            config.FrameMaxCount = pEffect.Most;
            config.VolumeDecreaseRatio = 0.7f;
            config.DiversityCount = static_cast<int>(pEffect.Variants.size());
            config.Diversity = config.DiversityCount > 1;
            // "Name_02" is the second variation, and stands for its sisters.
            if (const size_t end = sound.find_last_not_of("0123456789"); sound[end] == '_' && config.Diversity) {
                // Numbers beyond the variants start over: with three variants, both "Name_02" and
                // "Name_05" get the second one, "-02". Such a sound is tied to a single clip,
                // hence no diversity.
                const int which = (std::stoi(sound.substr(end + 1)) - 1) % config.DiversityCount + 1;
                config.ClipName += NumberOf(which);
                config.Diversity = false;
                config.DiversityCount = 1;
                groups[sound.substr(0, end)].push_back(config.Sound);
            }
        }
        // Only sounds of the same effect are grouped. The first one named represents the group,
        // and a sound without sisters needs none.
        for (const auto& [name, sounds] : groups) {
            if (sounds.size() > 1) {
                mConfig.MutiplySoundConfigs.push_back({sounds.front(), sounds});
            }
        }
    }

    /// Throws when a sound has no clip.
    void Finish() const {
        // Call this after the last Make. The check comes before the removal, so a run that fails
        // here deletes no old clips.
        if (!mIds.empty()) {
            throw std::runtime_error("Nothing is heard for " + mIds.begin()->first);
        }
        for (const auto& file : fs::directory_iterator(mFolder)) {
            // Clips that this run has not made are left from earlier descriptions.
            if (file.path().extension() == ".flac" && !mMade.contains(file.path().stem())) {
                fs::remove(file.path());
            }
        }
    }

private:
    static std::string NumberOf(int pVariant) { return (pVariant < 10 ? "-0" : "-") + std::to_string(pVariant); }

    // Returns the seconds of the longest variant, or 0 if there are none. Numbers are added to the
    // name only when there are several variants, and count from 1, as Make expects.
    float MakeClips(const std::string& pClip, const Effect& pEffect, float pHalfTones) {
        float length = 0;
        for (size_t i = 0; i < pEffect.Variants.size(); ++i) {
            const std::string name = pClip + (pEffect.Variants.size() > 1 ? NumberOf(static_cast<int>(i) + 1) : "");
            // Two sounds of an effect with the same shift share their clips, which are rendered
            // only for the first.
            const auto made = mMade.find(name);
            if (made != mMade.end()) {
                length = std::max(length, made->second);
                continue;
            }
            std::vector<float> samples =
                pEffect.Render(mOrchestra, pHalfTones + pEffect.Variants[i], static_cast<uint32_t>(i)).Middle();
            SetLoudness(samples, LoudnessOf(samples), UsualLoudness + pEffect.Level);
            // An effect with a set length is looped, and a cut or faded end would be heard at
            // every turn.
            if (pEffect.Length == 0) {
                Trim(samples);
            }
            Write(mFolder / (name + ".flac"), SF_FORMAT_FLAC | SF_FORMAT_PCM_16, 1, samples);
            // Taken after trimming, so that the length fits the file. The entry also protects the
            // file from the removal in Finish.
            mMade[name] = static_cast<float>(samples.size()) / Rate;
            length = std::max(length, mMade[name]);
        }
        return length;
    }

    // Both the orchestra and the configuration are borrowed and must outlive the maker.
    Orchestra& mOrchestra;
    fs::path mFolder;
    Tolvar::AudioConfig& mConfig;
    std::map<std::string, int> mIds;     ///< of sounds that have no clip yet
    std::map<std::string, float> mMade;  ///< how long each clip is
};

void MakeEffects(const fs::path& pFolder, const fs::path& pData) {
    Tolvar::AudioConfig config;
    config.CheckFrameCount = 2;
    // The set sorts the files, since a directory is listed in no particular order; so the entries
    // come out in the same order each time.
    for (const fs::path& file : std::set<fs::path>{fs::directory_iterator(pFolder / "music"), {}}) {
        const auto music = Read<Music>(file);
        // Several Bgms can share one clip. Nothing is rendered here: only the length is worked
        // out, and the clip itself comes from MakeMusic in a run of its own.
        for (const int bgm : music.Bgms) {
            Tolvar::BgmConfig& entry = config.BgmConfigs.emplace_back();
            entry.Bgm = bgm;
            entry.ClipName = "bgm_" + file.stem().string();
            entry.Loop = entry.Enable = true;
            entry.Volume = 1;
            entry.Length = music.Seconds();
        }
    }
    Orchestra orchestra(Read<Instruments>(pFolder / "instruments.json"), PhoneLowest);
    EffectMaker maker(orchestra, pData / "sounds", config);
    for (const fs::path& file : std::set<fs::path>{fs::directory_iterator(pFolder / "effects"), {}}) {
        const auto effects = Read<EffectFile>(file);
        for (const auto& [name, effect] : effects.Effects) {
            maker.Make(name, effect, effects.Ready);
        }
    }
    // Throws before the configuration is written if a sound was forgotten; the new clips are on
    // the disk by then.
    maker.Finish();
    WriteText(pData / "GameData/Audio/AudioConfig.json", DataFile::Of(config).Text());
}

/// The map and each land have emitters of their own, which are the same but for the music of the second land.
void MakeLands(const fs::path& pData) {
    std::vector<std::string> lands = {"mapquarn"};
    // Both ends count, which makes 31 lands and, with the map, 32 names with two files each.
    for (int land = 100; land <= 130; ++land) {
        lands.push_back("quarn" + std::to_string(land));
    }
    for (const std::string& land : lands) {
        const std::string name = "template_audioemitter_" + land + "audioemitternode";
        const fs::path folder = pData / "templates/audio";
        WriteText(folder / (name + ".json"), R"({"template": "templates/audio/land_emitters.json"})");
        // Goes in before the closing brace of the object below, so it starts with a comma and is
        // empty for the other lands.
        const std::string own =
            land == "quarn101"
                ? R"(, "children": [{"name": "Music", "EventEmitter": {"event": "event:/Quarn/Music101"}}])"
                : "";
        WriteText(folder / (name + "_bgm.json"), R"({"template": "templates/audio/land_music.json")" + own + "}");
    }
}

/// Each vibration as a clip and for plain vibrators, and what the board plays.
void MakeVibrations(const fs::path& pSource, const fs::path& pData) {
    // The paths in the configuration are relative to the data folder; pData is put in front only
    // for writing.
    const std::string folder = "GameData/Config/VibrateConfig/";
    std::map<std::string, std::string> clips, fallbacks;
    for (const auto& [name, pulses] : Read<std::map<std::string, std::vector<std::array<float, 4>>>>(pSource)) {
        std::vector<Haptics::amplitudeItem> strengths;
        std::vector<Haptics::frequencyItem> heights;
        Haptics::HapticFallbackClip fallback;
        // In seconds from the clip's start, while rests and lengths are given in milliseconds.
        float time = 0;
        for (const auto& [rest, length, strength, height] : pulses) {
            time += rest / 1000;
            // A pulse has the same strength and height at its beginning and its end. After a rest
            // of 100 and a length of 50, the points lie at 0.1 and 0.15.
            for (const float edge : {time, time + length / 1000}) {
                strengths.push_back({edge, strength});
                heights.push_back({edge, height});
            }
            time += length / 1000;
            // Ends the pulse a millisecond later, so that no two strengths share a moment. The
            // next rest has to be longer than that to keep the points in order of time.
            strengths.push_back({time + 0.001f, 0});
            // A plain vibrator is off and on by turns.
            fallback.timePattern.insert(fallback.timePattern.end(), {std::lround(rest), std::lround(length)});
            // Each amplitude belongs to the time at the same place in the pattern: a rest of 100
            // and a length of 30 at strength 0.5 give the times 100, 30 and the amplitudes 0, 128.
            fallback.amplitudes.insert(fallback.amplitudes.end(), {0, static_cast<int>(std::lround(255 * strength))});
        }
        clips[name] = folder + "ANDROID/" + name + ".haptic";
        fallbacks[name] = folder + "ANDROID/" + name + "_Fallback.asset";
        WriteText(pData / clips[name], Haptics::WriteClip(strengths, heights));
        WriteText(pData / fallbacks[name], DataFile::Of(fallback).Text());
    }
    VibrationFiles items;
    // Every enumerator needs a vibration of its name in the source, or at() throws. A vibration
    // without an enumerator gets its files but is not listed.
    Engine::VisitEnumerators<Tolvar::Eliminate::EVibrationType>([&](std::string_view pName, auto) {
        items.Configs[std::string(pName)] = clips.at(std::string(pName));
        items.FallbackConfigs[std::string(pName)] = fallbacks.at(std::string(pName));
    });
    WriteText(pData / folder / "VibrationItemConfigs_Android.json", DataFile::Of(items).Text());
    WriteText(pData / folder / "VibrationConfigs.json", R"({"Configs": {"Android": "VibrationItemConfigs_Android"}})");
}

void MakeAll(const fs::path& pFolder, const fs::path& pData) {
    MakeEffects(pFolder, pData);
    MakeLands(pData);
    MakeVibrations(pFolder / "vibrations.json", pData);
}

}  // namespace

// Returns 2 for a wrong number of arguments, 1 when the work fails and 0 otherwise.
int main(int pCount, char** pArguments) {
    if (pCount != 3) {
        std::fputs("sounds2data MUSIC.json CLIP.ogg, or FOLDER DATA\n", stderr);
        return 2;
    }
    // The first argument decides: a directory means all data, anything else, even a path that does
    // not exist, is taken for a piece of music.
    try {
        (fs::is_directory(pArguments[1]) ? MakeAll : MakeMusic)(pArguments[1], pArguments[2]);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
    return 0;
}
