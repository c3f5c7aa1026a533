-- Sounds, the language, what the phone does for the game; in a level also the ways out of it.
SettingView = NewWindow("Setting")

local function Leave(goOn)
    SettingView:Close()
    if LevelMgr.LeavingCosts() then
        MessageView.Ask("LeaveLevel", nil, function() LevelMgr.GiveUp(goOn) end, {"Stay", "Leave"})
    else
        LevelMgr.GiveUp(goOn)
    end
end

function SettingView.Start()
    SettingView.Height = SettingView:Node("Tra_Anim").SizeDelta.y
end

function SettingView:Show()
    self:Title("Settings")
    for row, field in pairs({Sound = "sound", Music = "music", Vibration = "vibration", Notifications = "notifications"}) do
        local path = "Tra_Anim/Btn_" .. row
        self:Text(path .. "/Txt_Name", row)
        self:OnToggle(path, Player[field], function(isOn)
            Player.Change(function() Player[field] = isOn end)
            Player.ApplySwitches()
            if field == "notifications" and isOn and not NativeNotificationsManager.CheckNotificationPermission() then
                NativeNotificationsManager.RequestNotifyPermission()
            end
        end)
    end
    self:Text("Tra_Anim/Btn_Language/Txt_Name", "LanguageName")
    self:OnClick("Tra_Anim/Btn_Language", function()
        UIMgr.SetLanguage(Localization.GetLanguage() == "English" and "Chinese (Simplified)" or "English")
    end)
    for _, name in ipairs({"SignIn", "SendLogs", "Rate", "Share", "Survey"}) do
        local path = "Tra_Anim/Tra_Services/Btn_" .. name
        self:Node(path):SetActive(Services.Offers[name] ~= nil)
        self:Text(path .. "/Txt_Name", name)
        self:OnClick(path, Services.Offers[name])
    end

    local inLevel = LevelMgr.CanLeave()  -- the window "Level" stays a little longer
    local function way(name, term, goOn)
        local path = "Tra_Anim/" .. name
        self:Node(path):SetActive(inLevel)
        self:Text(path .. "/Txt_Name", term)
        self:OnClick(path, function() Leave(goOn) end)
    end
    self:Node("Tra_Anim").SizeDelta = Vector2(880, self.Height + (inLevel and 210 or 0))
    way("Btn_Again", "TryAgain", LevelMgr.Again)
    way("Btn_Quit", "Home", LuaHelper.BackToGameHall)
end
