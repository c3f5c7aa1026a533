-- Short messages over everything else; a new one takes the place of the last.
TipsUtil = {}

local Seconds = 1.7
local closing = -1

function TipsUtil.Show(text)
    LuaUIMgr.OpenWindowSyncSafe("Tips")
    TipsView:Node("Img_Tip/Txt_tip"):Get("Label").Text = text
    TipsView:Pop("Img_Tip", 0.8)
    LuaHelper.DeleteTimer(closing)
    closing = LuaHelper.AddTimer(Seconds, TimeUnit.Second, function() TipsView:Close() end, 1)
end
