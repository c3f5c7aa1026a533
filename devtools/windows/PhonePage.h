#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/ui/Graphics.h"
#include "framework/Value.h"

namespace Tolvar {

/// A page of the developers' panel, with a button for each service of the phone that no window of the game shows: friends
/// and their pictures, mail, the player's tags at the push server, files of the web.
class PhonePage : public Engine::Component {
public:
    void OnWake() override;
    void OnDestroy() override;

private:
    void OnFriends(int pEvent, const ZelFramework::Value& pJson, const ZelFramework::Value&);
    /// Shows the pictures of the first three friends that were found.
    void ShowAvatars();
    void ReadTags();
    void ShowFileOfTheWeb();
    Engine::RawPicture& Picture(size_t pPlace) const;
    void Say(const std::string& pText) const;

    std::vector<std::string> mFriends;  // their ids
};

}  // namespace Tolvar
