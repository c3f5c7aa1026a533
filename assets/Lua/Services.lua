-- What the game has to do with servers and with the phone around it.
Services = {}
local json = require "rapidjson"

-- Tells the analytics of something, with numbers, texts and truths by their names.
function Services.Report(event, fields)
    local names, values, types = {}, {}, ""
    for name, value in pairs(fields or {}) do
        names[#names + 1] = name
        values[#values + 1] = type(value) == "boolean" and (value and "1" or "0") or tostring(value)
        types = types .. type(value):sub(1, 1)
    end
    SDKMgr.EventRecordWithParamsAmpAndIAS(event, table.concat(names, "\1"), table.concat(values, "\1"), types)
end

function Services.HasServer() return GlobalConst.GameUrl ~= "" and LuaHelper.IsNetworkAvailable() end

-- Asks the game's server; done gets what it answers, or nil when it refuses or cannot be reached.
function Services.Ask(path, question, done)
    LuaHelper.SendPostQuest(GlobalConst.GameUrl .. path, json.encode(question), 4, function(_, text)
        local answer = json.decode(text)
        done(type(answer) == "table" and answer.code == 0 and answer.data or nil)
    end)
end

-- ---- Who plays

local isSignedIn = false

-- By the phone, or by what an account has given as proof.
local function SignIn(kind, proof, done)
    LuaHelper.SetSeverToken("0")
    Services.Ask("/login", {[kind] = proof}, function(player)
        if player then
            isSignedIn = true
            LuaHelper.SetSeverToken(player.token)
            Settings.OneWrite(function()
                Settings.SetText("Player_Uid", player.uid)
                Settings.SetText("LoginType", kind)
                Settings.SetText("LoginToken_" .. kind, player.token)
            end)
        end
        done(player ~= nil)
    end)
end

function Services.OnHall()
    local function ready()
        SDKMgr.SetUserId(math.tointeger(Settings.GetText("Player_Uid")))  -- each time: it may not have been ready before
        Shop.Settle()
    end
    if isSignedIn then
        ready()
    elseif Services.HasServer() then
        SignIn("guest", LuaHelper.GetDeviceUniqueIdentifier(), function(isKnown)
            if isKnown then
                ready()
            end
        end)
    end
end

-- ---- What the settings offer, by the names of their buttons

local function Say(term) TipsUtil.Show(Localization.Translate(term)) end

Services.Offers = {
    SendLogs = function()
        TqFileUploadLogic.UploadFile(0)
        TqFileUploadLogic.UploadLogFile(0)
        Say(Services.HasServer() and "LogsSent" or "NoConnection")
    end,
    Rate = LuaHelper.OpenSystemRateView,
    Share = function()
        LuaHelper.ShareText(Localization.Translate("ShareText"), nil, function() Say("NoConnection") end)
    end,
    Survey = function()
        LuaHelper.OpenSurveyMonkeyQuestion("players", {level = tostring(Player.level)}, function() Say("ThankYou") end)
    end
}
if AppleMgr.IsSupportSignIn() then
    Services.Offers.SignIn = AppleMgr.OnLogin
end

-- ---- The phone

function Services.Init()
    LuaHelper.InitTqCollect(10000, GlobalConst.TqReleaseCollectUrl)
    LuaHelper.Subscribe(GlobalEvent.Global_AppleLoginSuccess, function(_, token)
        SignIn("apple", token, function(isKnown) Say(isKnown and "SignedIn" or "NoConnection") end)
    end)
    LuaHelper.Subscribe(GlobalEvent.Global_AppleLoginFail, function() Say("SignInFailed") end)
end

-- The player leaves the game, or is back.
function Services.OnPause(isPaused)
    if isPaused and Player.notifications and not Player.HasAllHearts() then
        NativeNotificationsManager.SendNotification("HeartsFull", Player.SecondsToAllHearts() / 60,
            Localization.Translate("HeartsFullTitle"), Localization.Translate("HeartsFullText"), 0)
    end
end
