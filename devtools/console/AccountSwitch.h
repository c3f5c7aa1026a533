#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>

namespace Tolvar {

/// Lets developers play as somebody else on the same device: by his number, or by his name in a list that lies on a
/// server of theirs. See DeveloperSettings for where that is.
class AccountSwitch {
public:
    static AccountSwitch& Get();

    /// Forgets all that the device knows of its player, and ends the game: the next start has the other one. With
    /// pFromList the list is loaded before, if it has not been.
    void LoginUid(const std::string& pUid, bool pFromList);
    void GetUserInfo(std::function<void()> pDone = {});
    /// Throws, and the list is empty, when somebody stands in it twice.
    void ParseUserInfo(std::string_view pContent, bool pIsOutside);
    /// The number for a name, or the name.
    std::string FindUid(std::string pName) const;

private:
    std::map<std::string, std::string> userInfoDic;  // numbers by their names in lower case
    bool getUserInfo = false;                        // the list has been read
};

}  // namespace Tolvar
