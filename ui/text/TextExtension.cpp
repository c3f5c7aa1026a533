/*
 * Effects on a label's text: typing it by characters or words, fading it in or out, counting a
 * number, and some settings of style. The functions that play something start a coroutine on the
 * label itself and return its number, which StopTypeText takes. The typing functions return 0 when
 * Begins refuses, and then the callback is not called. Typing and counting replace the text, while
 * fading writes alpha into the vertices of the layout.
 */
#include "ui/text/TextExtension.h"

#include "engine/async/Wait.h"
#include "engine/core/Call.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/core/NamedEnum.h"
#include "engine/core/Utf8.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

using Engine::Call;
using Engine::Clock;
using Engine::Label;
using Engine::Task;

namespace Tolvar::TextExtension {
namespace {

/// The end of the next pCount characters.
size_t After(std::string_view pText, size_t pFrom, int pCount) {
    // Counts in whole UTF-8 characters but returns bytes, so that a cut there does not split a
    // character.
    return pFrom + Engine::Utf8::SizeOf(pText.substr(pFrom), static_cast<size_t>(std::max(pCount, 0)));
}

int CountCharacters(std::string_view pText) {
    return static_cast<int>(Engine::Utf8::Count(pText));
}

/// Up to pBlock characters are added at a time. It ends with the text, or when the time is over.
Task<> Type(Label& pText, std::string pFullText, int pBlock, float pInterval, float pTotalDuration,
            Callback pCallback) {
    // The text is a parameter by value because the coroutine goes on after its caller has
    // returned. The time counted is the sum of the intervals, not that of the frames.
    pText.SetText("");
    float elapsed = 0;
    for (size_t end = 0; end < pFullText.size() && elapsed < pTotalDuration;) {
        end = After(pFullText, end, pBlock);
        pText.SetText(pFullText.substr(0, end));
        co_await Engine::Seconds(pInterval);
        elapsed += pInterval;
    }
    Call(pCallback);
}

Task<> TypeWords(Label& pText, std::string pFullText, float pInterval, Callback pCallback) {
    pText.SetText("");
    std::string shown;
    for (size_t begin = pFullText.find_first_not_of(' '); begin != std::string::npos;) {
        const size_t end = std::min(pFullText.find(' ', begin), pFullText.size());
        // Runs of spaces shrink to one, and the last word gets none after it.
        const size_t next = pFullText.find_first_not_of(' ', end);
        shown += pFullText.substr(begin, end - begin) + (next == std::string::npos ? "" : " ");
        pText.SetText(shown);
        co_await Engine::Seconds(pInterval);
        begin = next;
    }
    Call(pCallback);
}

/// Whether there is a text to type, and somebody to see it.
bool Begins(Label& pText, const std::string& pFullText, float pTotalDuration) {
    // A hidden label keeps its text, whereas an empty text or a duration that is not positive
    // clears it.
    if (!pText.Owner().Active()) {
        Engine::Log::Warning("打印效果失败，因为游戏体已经隐藏");
        return false;
    }
    if (pFullText.empty() || pTotalDuration <= 0) {
        pText.SetText("");
        return false;
    }
    return true;
}

float IntervalOf(float pTypingSpeed) {
    // At most 50 steps a second: a speed of 100 would give 0.01 s and is held at 0.02 s. Speeds of
    // 0 or less get the same pace.
    return pTypingSpeed > 0 ? std::max(1 / pTypingSpeed, 0.02f) : 0.02f;
}

void SetAllAlpha(Label& pText, int pAlpha) {
    for (size_t i = 0; i < pText.Layout().Characters.size(); ++i) {
        SetCharacterAlpha(pText, i, pAlpha);
    }
}

Task<> FadeIn(Label& pText, float pInterval, Callback pCallback) {
    pText.MaxVisible = Engine::TextLayout::AllCharacters;
    // Asked anew each time, since the text may change while the routine waits.
    const auto count = [&pText] { return static_cast<int>(pText.Layout().Characters.size()); };
    SetAllAlpha(pText, 0);
    float timer = 0;
    for (int head = 0; head < count();) {
        timer += Clock::DeltaTime();
        // It must run before the head moves on: with a share of at least 1 the character about to
        // leave the fading range reaches 255, and nothing touches it afterwards.
        const bool opaque = ShowHead(pText, static_cast<size_t>(head), timer / pInterval);
        if (timer >= pInterval && head < count() - 1) {
            timer = 0;
            ++head;
        } else if (timer >= pInterval && opaque) {
            // On the last character the timer is not reset, so the share grows beyond 1 until the
            // whole tail is opaque.
            break;
        }
        co_await Engine::NextFrame();
    }
    ShowAllText(pText);
    Call(pCallback);
}

Task<> FadeOut(Label& pText, float pDuration, Callback pCallback) {
    pText.MaxVisible = Engine::TextLayout::AllCharacters;
    const auto fade = [&](float pTime) { SetAllAlpha(pText, static_cast<int>(255 * (1 - pTime))); };
    co_await Engine::Over(pDuration, fade);
    Call(pCallback);
}

Task<> Count(Label& pText, int64_t pFrom, int64_t pTo, float pDuration, Callback pCallback) {
    // Subtracting as double avoids the overflow that two distant 64-bit numbers would cause.
    const double way = static_cast<double>(pTo) - static_cast<double>(pFrom);
    const auto count = [&](float pTime) {
        pText.SetText(std::to_string(std::llrint(static_cast<double>(pFrom) + way * static_cast<double>(pTime))));
    };
    const float duration = pFrom == pTo ? 0 : pDuration;
    co_await Engine::Over(duration, count);
    // Sets the exact target, which rounding in floating point may miss for large numbers.
    pText.SetText(std::to_string(pTo));
    Call(pCallback);
}

}  // namespace

int TypeText(Label& pText, std::string pFullText, float pTypingSpeed, Callback pCallback) {
    if (!Begins(pText, pFullText, 1)) {
        return 0;
    }
    // Speeds below 0.1 are raised to it, so a character takes 10 s at most. The huge duration
    // below lets only the end of the text stop the typing.
    const float interval = 1 / std::max(pTypingSpeed, 0.1f);
    return pText.StartRoutine(Type(pText, std::move(pFullText), 1, interval, 1e30f, std::move(pCallback)));
}

int TypeText_TotalDuration(Label& pText, std::string pFullText, float pTotalDuration, float pTypingSpeed,
                           Callback pCallback) {
    if (!Begins(pText, pFullText, pTotalDuration)) {
        return 0;
    }
    const float interval = IntervalOf(pTypingSpeed);
    const auto steps = static_cast<int>(std::ceil(pTotalDuration / interval));
    // Rounds up so that the text fits into the steps: 30 characters in 2 s at 0.25 s have 8 steps,
    // hence (30 + 7) / 8 = 4 at a time. Begins has ensured a text and a positive duration, so
    // neither number is 0.
    const int block = (CountCharacters(pFullText) + steps - 1) / steps;
    return pText.StartRoutine(Type(pText, std::move(pFullText), block, interval, pTotalDuration, std::move(pCallback)));
}

int TypeTextByWord_TotalDuration(Label& pText, std::string pFullText, float pTotalDuration, float pTypingSpeed,
                                 Callback pCallback) {
    if (!Begins(pText, pFullText, pTotalDuration)) {
        return 0;
    }
    return pText.StartRoutine(TypeWords(pText, std::move(pFullText), IntervalOf(pTypingSpeed), std::move(pCallback)));
}

void StopTypeText(Label& pText, int pRoutine) {
    // 0 stands for a routine that was never started and is ignored silently.
    if (pRoutine && !pText.Owner().Active()) {
        Engine::Log::Warning("停止打印失效，因为游戏体已经隐藏");
    } else if (pRoutine) {
        pText.StopRoutine(pRoutine);
    }
}

int OutputCharactersFading(Label& pText, float pTypingSpeed, Callback pCallback) {
    return pText.StartRoutine(FadeIn(pText, 1 / std::max(pTypingSpeed, 0.1f), std::move(pCallback)));
}

int FadeOutText(Label& pText, float pFadeDuration, Callback pCallback) {
    return pText.StartRoutine(FadeOut(pText, pFadeDuration, std::move(pCallback)));
}

void ShowAllText(Label& pText) {
    pText.MaxVisible = Engine::TextLayout::AllCharacters;
    pText.Changed();
}

bool ShowHead(Label& pText, size_t pHead, float pShare, int pFadeRange) {
    const int range = std::max(pFadeRange, 1);
    bool isClear = true;
    for (int behind = 0; behind < range && static_cast<size_t>(behind) <= pHead; ++behind) {
        // Characters further behind the head are brighter. With a range of 4 and a share of 0.5,
        // the alphas from the head backwards are 100, 100, 159 and 223; the first two would be 31
        // and 95 without the lower limit.
        const float share = (pShare + static_cast<float>(behind)) / static_cast<float>(range);
        const int alpha = static_cast<int>(std::clamp(share * 255, 100.0f, 255.0f));
        SetCharacterAlpha(pText, pHead - static_cast<size_t>(behind), alpha);
        isClear = isClear && alpha == 255;
    }
    return isClear;
}

void SetCharacterAlpha(Label& pText, size_t pIndex, int pAlpha) {
    Engine::TextLayout& layout = pText.Layout();
    // Indices beyond the text and characters that are not drawn are passed over, so callers may
    // run through all of them.
    if (pIndex >= layout.Characters.size() || !layout.Characters[pIndex].Visible) {
        return;
    }
    const Engine::TextLayout::Character& character = layout.Characters[pIndex];
    auto* vertices =
        &layout.Meshes[static_cast<size_t>(character.Mesh)].Vertices[static_cast<size_t>(character.FirstVertex)];
    for (int i = 0; i < 4; ++i) {
        vertices[i].Color.A = static_cast<uint8_t>(std::clamp(pAlpha, 0, 255));
    }
}

int PlayNumberAnimation(Label& pText, int64_t pFrom, int64_t pTo, float pDuration, Callback pCallback) {
    return pText.StartRoutine(Count(pText, pFrom, pTo, pDuration, std::move(pCallback)));
}

void SetModifyEffectDistance(Label& pText, float pX, float pY, float pZ, float pW) {
    pText.Style.EffectDistance = {pX, pY, pZ, pW};
    pText.Changed();
}

void SetAlignment(Label& pText, std::string_view pHorizontal, std::string_view pVertical) {
    const auto read = []<class Align>(Align, std::string_view pName) {
        const auto align = Engine::ParseEnum<Align>(pName);
        // The name must match the enum's own spelling exactly, even if the parser accepts another
        // form.
        if (!align || Engine::NameOf(*align) != pName) {
            throw std::invalid_argument("There is no alignment " + std::string(pName));
        }
        return *align;
    };
    // Both names are read before the style changes, so a wrong one throws and leaves the label as
    // it was.
    const auto horizontal = read(Engine::HorizontalAlign(), pHorizontal);
    pText.Style.Vertical = read(Engine::VerticalAlign(), pVertical);
    pText.Style.Horizontal = horizontal;
    pText.Changed();
}

void ReadParamValue(Label& pText, const Label& pSource) {
    pText.SetText(pSource.Text());
    pText.Style = pSource.Style;
    pText.Color = pSource.Color;
    pText.RaycastTarget = pSource.RaycastTarget;
    // Comes last because the style and the colour are assigned after SetText.
    pText.Changed();
}

}  // namespace Tolvar::TextExtension
