-- What the game has to do with servers and with the phone around it.
Services = {}
local json = require "rapidjson"

-- Numbers, texts and truths by their names, as SDKMgr takes them.
local function Pack(fields)
    local names, values, types = {}, {}, ""
    for name in pairs(fields or {}) do
        names[#names + 1] = name
    end
    table.sort(names)
    for place, name in ipairs(names) do
        local value = fields[name]
        values[place] = type(value) == "boolean" and (value and "1" or "0") or tostring(value)
        types = types .. type(value):sub(1, 1)
    end
    return table.concat(names, "\1"), table.concat(values, "\1"), types
end

-- Tells the analytics of something that has happened, or what is known of the player.
function Services.Report(event, fields) SDKMgr.EventRecordWithParamsAmpAndIAS(event, Pack(fields)) end
function Services.Describe(fields) SDKMgr.SetUserPropertiesByParams(Pack(fields)) end

function Services.HasServer() return GlobalConst.GameUrl ~= "" and LuaHelper.IsNetworkAvailable() end

-- A session that has ended is refused with the first code, or with the status 401 or 403, of which the client makes the
-- others.
local SessionHasEnded = {[4] = true, [100702] = true, [100703] = true}

-- Asks the game's server, as the player of a session if one is given; done gets what it answers, or nil and the code with
-- which it has refused. Without a code it was out of reach, or has a fault.
function Services.Ask(path, question, done, session)
    LuaHelper.SendPostQuest(GlobalConst.GameUrl .. path, json.encode(question), 4, function(isAnswered, text)
        local answer = json.decode(text)
        local code = type(answer) == "table" and math.type(answer.code) == "integer" and answer.code
        done(code == 0 and (answer.data or {}) or nil, (isAnswered or SessionHasEnded[code]) and code or nil)
    end, false, session)
end

-- ---- Who plays

local isSignedIn = false
local isDoubted = false  -- whether the server still knows the player
local asked  -- the question whose answer tells who plays; a later one replaces it

-- Of whoever is signed in; nil before.
function Services.Session()
    return isSignedIn and Settings.GetText("LoginToken_" .. Settings.GetText("LoginType")) or nil
end
-- The next visit to the hall signs the player in anew.
function Services.Doubt() isDoubted = true end
function Services.IsSignedIn() return isSignedIn and LuaHelper.IsNetworkAvailable() end

local function OnSignedIn()
    SDKMgr.SetUserId(math.tointeger(Settings.GetText("Player_Uid")))  -- each time: it may not have been ready before
    Services.Describe({login = Settings.GetText("LoginType"), level = Player.level, gold = Player.gold})
    Shop.Settle()
end

-- As a kind of account: by what proves that it is the player's, or by the session of the last run.
local function SignIn(kind, question, done)
    asked = question
    Services.Ask("/login", question, function(player, code)
        if asked ~= question then
            return
        end
        asked = nil
        local uid = type(player) == "table" and type(player.token) == "string" and math.tointeger(player.uid)
        if uid then
            isSignedIn, isDoubted = true, false
            LuaHelper.SetSeverToken(player.token)
            Settings.OneWrite(function()
                Settings.SetText("Player_Uid", tostring(uid))
                Settings.SetText("LoginType", kind)
                Settings.SetText("LoginToken_" .. kind, player.token)
            end)
            OnSignedIn()
        end
        done(uid, code)
    end)
end

-- What opens a guest's account.
local function GuestSecret()
    local secret = Settings.GetText("GuestSecret")
    if secret == "" then
        secret = LuaHelper.NewGuid()
        Settings.SetText("GuestSecret", secret)
    end
    return secret
end

-- The news is what the player has to know then.
local function SignInAsGuest(news)
    SignIn("guest", {guest = GuestSecret()}, function(isKnown)
        if isKnown and news then
            Say(news)
        end
    end)
end

-- A new session of this phone's guest, for one purpose: whoever plays goes on playing. Done gets it, or nil and whether
-- there is none; otherwise the server was out of reach.
function Services.AskForGuest(done)
    local secret = Settings.GetText("GuestSecret")
    if secret == "" then
        return done(nil, true)
    end
    Services.Ask("/login", {guest = secret}, function(guest, code)
        local session = type(guest) == "table" and type(guest.token) == "string" and guest.token or nil
        done(session, not guest and code ~= nil)
    end)
end

function Services.OnHall()
    local kind = Settings.GetText("LoginType", "guest")
    if isSignedIn and not isDoubted then
        OnSignedIn()
    elseif asked or not Services.HasServer() then
        return
    elseif kind == "guest" then
        SignInAsGuest()
    else
        SignIn(kind, {session = Settings.GetText("LoginToken_" .. kind)}, function(_, code)
            if SessionHasEnded[code] then
                SignInAsGuest("SignedOut")
            end
        end)
    end
end

-- ---- What the settings offer, by the names of their buttons

Services.Offers = {
    SendLogs = function()
        TqFileUploadLogic.UploadLogFile(0)
        -- Whatever follows within five seconds is refused.
        After(6, function() TqFileUploadLogic.UploadFile(0) end)
        Say(Services.HasServer() and "LogsSent" or "NoConnection")
    end,
    Rate = PlatformManager.platform.OpenReview,
    Share = function()
        LuaHelper.ShareInviteLink(Term("ShareText"), nil, function() Say("NoConnection") end)
    end,
    Survey = function()
        LuaHelper.OpenSurveyMonkeyQuestion("players", {level = tostring(Player.level)}, function() Say("ThankYou") end)
    end
}
function Services.Offers.SignIn()
    if not Services.HasServer() then
        Say("NoConnection")
    elseif not AppleMgr.IsSupportSignIn() then
        FacebookMgr.OnFacebookLogin()
    elseif not pcall(AppleMgr.OnLogin) then
        Say("SignInFailed")  -- the phone has not answered the last question yet
    end
end

-- ---- The phone

-- Whose link has brought the player here.
local function TakeInvitation()
    local id = AdjustMgr.GetCachedInviteId()
    if id ~= "" then
        Services.Report("Invited", {by = id})
    end
end

function Services.Init()
    LuaHelper.InitTqCollect(10000, GlobalConst.TqReleaseCollectUrl)
    LuaHelper.SetSeverToken("0")  -- nobody yet
    for kind, event in pairs({apple = "Apple", social = "Facebook"}) do
        LuaHelper.Subscribe(GlobalEvent["Global_" .. event .. "LoginSuccess"], function(_, proof)
            SignIn(kind, {[kind] = proof}, function(isKnown) Say(isKnown and "SignedIn" or "NoConnection") end)
        end)
        LuaHelper.Subscribe(GlobalEvent["Global_" .. event .. "LoginFail"], function() Say("SignInFailed") end)
    end
    LuaHelper.Subscribe(GlobalEvent.Global_StoreReview, function(_, result)
        if result == 0 then
            Say("ThankYou")
        else
            SDKUtils.GotoScorePage()  -- the store does not show its card each time
        end
    end)
    LuaHelper.Subscribe(GlobalEvent.Global_FacebookFriendsUpdated, function(_, list)
        Services.Describe({friends = #(json.decode(list).friends or {})})
    end)
    LuaHelper.Subscribe(GlobalEvent.Global_AdjustDeeplinkParsed, TakeInvitation)
    TakeInvitation()
    NativeNotificationsManager.AddOnTheNotificationReceivedListener(function(text)
        local received = json.decode(text)
        Services.Report("Notification", {id = received.id, title = received.title})
    end)
end

-- The player leaves the game, or is back.
function Services.OnPause(isPaused)
    NativeNotificationsManager.CancelNotification("HeartsFull")  -- there may be others than when it was planned
    if isPaused and Player.notifications and not Player.HasAllHearts() then
        NativeNotificationsManager.SendNotification("HeartsFull", Player.SecondsToAllHearts() / 60,
            Term("HeartsFullTitle"), Term("HeartsFullText"), 0)
    end
end
