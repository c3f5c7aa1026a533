-- How the player stands in an event.
ActivityView = NewWindow("Activity")

-- Up to three things in a row.
function ActivityView:ShowPrize(path, prize)
    for place = 1, 3 do
        local gift = prize and prize[place]
        local item = gift and Rows("Item")[gift.item]
        local node = self:Node(path .. "/Tra_Prize/Img_Prize" .. place)
        node:SetActive(item ~= nil)
        if item then
            node:Get("Picture").Sprite = LuaHelper.LoadSyncSprite(item.Icon)
            node:Find("Txt_Count"):Get("Label").Text = gift.count > 1 and tostring(gift.count) or ""
        end
    end
end

-- With the result of a round that is over, it shows that one.
function ActivityView:Show(event, result)
    self:Title(event.ActivityName)
    self:Picture("Tra_Anim/Tra_Head/Img_Head", "sprite_ui_icon_" .. event.ActivityName:lower())
    self:Text("Tra_Anim/Txt_About", event.ActivityName .. (result and "Ended" or "About"), result and result.place)
    self:Node("Tra_Anim/Txt_Time"):SetActive(not result)
    local prizes = Activities.Prizes(event)
    self:EachSecond(function() self:ShowRound(event, result, prizes) end)
end

function ActivityView:ShowRound(event, result, prizes)
    local points, goals = Activities.Progress(event)
    local rivals = Activities.Standings(event, result)
    local hours = Activities.HoursLeft(event)
    self:Text("Tra_Anim/Txt_Time", hours > 48 and "DaysLeft" or "HoursLeft", hours > 48 and hours // 24 or hours)
    self:Node("Tra_Anim/Tra_Points"):SetActive(#rivals == 0)
    self:Node("Tra_Anim/Tra_Rivals"):SetActive(#rivals > 0)
    local next = goals[#goals] or 1
    for stage = math.min(#goals, 3), 1, -1 do  -- there is room for three
        local path = "Tra_Anim/Tra_Points/Img_Goal" .. stage
        local isReached = points >= goals[stage]
        next = isReached and next or goals[stage]
        self:Write(path .. "/Txt_Goal", tostring(goals[stage]))
        self:Node(path .. "/Img_Check"):SetActive(isReached)
        self:ShowPrize(path, prizes[stage])
    end
    self:Write("Tra_Anim/Tra_Points/Txt_Points", points .. " / " .. next)
    self:Node("Tra_Anim/Tra_Points/Sld_Progress"):Get("Slider").Value = math.min(1, points / next)
    for rank, rival in ipairs(rivals) do
        local path = "Tra_Anim/Tra_Rivals/Img_Rival" .. rank
        self:Write(path .. "/Txt_Name", rival.name)
        self:Number(path .. "/Txt_Score", rival.score)
        self:ShowPrize(path, prizes[rank])
        self:Node(path .. "/Img_Own"):SetActive(rival.isPlayer == true)
    end
end
