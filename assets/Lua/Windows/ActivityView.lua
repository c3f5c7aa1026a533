-- How the player stands in the event that Activities.Open() has chosen.
ActivityView = NewWindow("Activity")

function ActivityView.OnShow()
    local self = ActivityView
    local event = Activities.shown
    local points, goal = Activities.Progress(event)
    local rivals = Activities.Standings(event)
    self:Text("Tra_Anim/Img_Title/Txt_Title", event.ActivityName)
    self:Text("Tra_Anim/Txt_About", event.ActivityName .. "About")
    self:Text("Tra_Anim/Txt_Time", "HoursLeft", Activities.HoursLeft(event))
    self:OnClick("Tra_Anim/Btn_Close", function() self:Close() end)
    self:Node("Tra_Anim/Tra_Points"):SetActive(#rivals == 0)
    self:Node("Tra_Anim/Tra_Rivals"):SetActive(#rivals > 0)
    self:Node("Tra_Anim/Tra_Points/Txt_Points"):Get("Label").Text = points .. " / " .. goal
    self:Node("Tra_Anim/Tra_Points/Sld_Progress"):Get("Slider").Value = math.min(1, points / math.max(1, goal))
    for rank, rival in ipairs(rivals) do
        local path = "Tra_Anim/Tra_Rivals/Img_Rival" .. rank
        self:Node(path .. "/Txt_Name"):Get("Label").Text = rival.name
        self:Number(path .. "/Txt_Score", rival.score)
        self:Node(path):Get("Picture").Color = rival.isPlayer and Color(1, 0.93, 0.55, 1) or Color(1, 1, 1, 1)
    end
end
