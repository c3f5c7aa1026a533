-- Before a level whose pieces are not all there yet, or that has to come back to where it was stopped.
LoadingView = NewWindow("Loading")

local function ShowProgress(_, share) LoadingView:Node("Sld_Progress"):Get("Slider").Value = share end

function LoadingView:Show()
    self:Text("Txt_Tip", "Loading")
    ShowProgress(nil, 0)
    LuaHelper.Subscribe(GlobalEvent.Global_SceneLoadProgress, ShowProgress)
end

function LoadingView.OnHide() LuaHelper.Unsubscribe(GlobalEvent.Global_SceneLoadProgress, ShowProgress) end
