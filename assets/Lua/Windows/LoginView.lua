-- The start: shows how far it is, and ends it when everything is there.
LoginView = NewWindow("Login")

local function ShowProgress(_, text, progress)
    local bar = LoginView:Node("Sld_Progress"):Get("Slider")
    local share = math.max(bar.Value, (progress[1] + progress[2]) / 2)  -- the numbers also go back, the bar does not
    bar.Value = share
    LoginView:Write("Txt_Tip", text)
    if share >= 1 then
        LuaHelper.Unsubscribe(GlobalEvent.Global_InitProgress, ShowProgress)
        LaunchTrackerMgr.Mark(LaunchTrackerStage.HallShow, LaunchTrackerStageType.Start)
        LuaUIMgr.OpenWindowSyncSafe("GameHall")
        LoginView:Close()
        LuaHelper.Publish(GlobalEvent.Global_GameInitDone)
        LuaHelper.TryRecoverLevel()
        LuaHelper.AddTimer(1, TimeUnit.Millisecond, function()
            LaunchTrackerMgr.Mark(LaunchTrackerStage.HallShow, LaunchTrackerStageType.End)
        end, 1)
    end
end

function LoginView:Show()
    LuaHelper.Subscribe(GlobalEvent.Global_InitProgress, ShowProgress)
end
