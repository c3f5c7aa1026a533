-- The game's entry into the scripts: what is called by C++ stands here, everything else is loaded from here.
require "UIMgr"
require "MessageView"
require "Player"
require "LevelMgr"
require "DDAMgr"
require "MiniGames"
require "HomeWorld"
require "Activities"
require "Story"
require "DialogueView"

function Init()
    if Player.language ~= "" then
        Localization.SetLanguage(Player.language)
    end
    Player.ApplySwitches()
end

-- Everything but the windows' pools is there.
function LandDataDownLoadInit(completed, startProgress, canAdd)
    LevelMgr.Init()
    HomeWorld.Init()
    Activities.Init()
    completed()
end
