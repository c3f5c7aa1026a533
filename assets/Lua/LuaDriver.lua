-- The game's entry into the scripts: what is called by C++ stands here, everything else is loaded from here.
require "Tables"
require "UIMgr"
require "MessageView"
require "Player"
require "Services"
require "Shop"
require "LevelMgr"
require "DDAMgr"
require "MiniGames"
require "HomeWorld"
require "Activities"
require "Story"

function Init()
    local language = Settings.GetText("PlayerUseLanguage")  -- that of the device until the player chooses one
    if language ~= "" then
        Localization.SetLanguage(language)
    end
    Player.ApplySwitches()
    Services.Init()
    Shop.Init()
end

-- The phone's own code tells something, as JSON.
function SDKCall(json) Services.Report("PhoneCall", {json = json}) end

function ApplicationPause(flag)
    Services.OnPause(flag == 1)
    if flag == 0 then
        GameHallView.OnReturn()
    end
end

-- Everything but the windows' pools is there.
function LandDataDownLoadInit(completed, startProgress, canAdd)
    LevelMgr.Init()
    HomeWorld.Init()
    Activities.Init()
    completed()
end
