#pragma once

#include "engine/ui/Graphics.h"

#include <functional>

/// Lets the text of a label come, go and count over time. What runs belongs to the label: it ends when that is switched
/// off, without calling back. The numbers are for StopTypeText; 0 when there was nothing to start.
namespace Tolvar::TextExtension {

using Callback = std::function<void()>;

/// Character by character, so many in a second.
int TypeText(Engine::Label& pText, std::string pFullText, float pTypingSpeed = 50, Callback pCallback = {});
/// Types a text in blocks, so that all of it is there in time.
int TypeText_TotalDuration(Engine::Label& pText, std::string pFullText, float pTotalDuration, float pTypingSpeed = 50,
                           Callback pCallback = {});
/// Word by word.
int TypeTextByWord_TotalDuration(Engine::Label& pText, std::string pFullText, float pTotalDuration,
                                 float pTypingSpeed = 50, Callback pCallback = {});
void StopTypeText(Engine::Label& pText, int pRoutine);

/// The characters brighten one after another.
int OutputCharactersFading(Engine::Label& pText, float pTypingSpeed = 120, Callback pCallback = {});
int FadeOutText(Engine::Label& pText, float pFadeDuration = 0.1f, Callback pCallback = {});
void ShowAllText(Engine::Label& pText);
/// A step of that: the newest character is seen and brightens, with those before it, until so many have followed.
/// pShare is how much of the time to the next one has passed. True once all of these are clear.
bool ShowHead(Engine::Label& pText, size_t pHead, float pShare, int pFadeRange = 10);
/// 0 to 255, until the text is set anew.
void SetCharacterAlpha(Engine::Label& pText, size_t pIndex, int pAlpha);

/// Counts from one number to another.
int PlayNumberAnimation(Engine::Label& pText, int64_t pFrom, int64_t pTo, float pDuration = 1, Callback pCallback = {});

/// See Engine::TextStyle::EffectDistance.
void SetModifyEffectDistance(Engine::Label& pText, float pX, float pY, float pZ, float pW);
inline glm::vec4 GetModifyEffectDistance(const Engine::Label& pText) {
    return pText.Style.EffectDistance;
}

/// Takes the exact names of Engine::HorizontalAlign and Engine::VerticalAlign; others throw std::invalid_argument.
void SetAlignment(Engine::Label& pText, std::string_view pHorizontal, std::string_view pVertical);
/// Takes over a text and how it is set.
void ReadParamValue(Engine::Label& pText, const Engine::Label& pSource);

}  // namespace Tolvar::TextExtension
