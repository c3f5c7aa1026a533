-- A chapter of the story. Everybody in it is on the stage from the beginning; each line is told to all of them.
DialogueView = NewWindow("Dialogue")

local Places = {Vector3(-400, 0, 0), Vector3(-250, 0, 0), Vector3(250, 0, 0), Vector3(400, 0, 0)}  -- from the left
local Outside = 900

local chapter, whenRead
local roles = {}   -- by their names
local line = 0     -- that is read
local acting = 0   -- how many have not done yet what the line says

local function Finish()
    whenRead()
    DialogueView:Close()
    LuaUIMgr.OpenWindowSyncSafe("GameHall")
end

-- Roles still act while their dialogue fades out; the next one may have begun then.
local function UntilHidden(act)
    local present = roles
    return function()
        if roles == present then
            act()
        end
    end
end

-- On the side where the role stands: those with odd places stand on the left.
local function ShowName(name)
    DialogueView:Text("Img_Panel/Img_Name/Txt_Name", name)
    local plate = DialogueView:Node("Img_Panel/Img_Name")
    plate:SetActive(true)
    local side = Story.Roles[name].place % 2 == 0 and 1 or 0
    plate:SetAnchors(Vector2(side, 1), Vector2(side, 1))
    plate.Pivot = Vector2(side, plate.Pivot.y)
    plate.AnchoredPosition = Vector2(50 - 100 * side, plate.AnchoredPosition.y)
end

local function ShowLine()
    local name, face, term = table.unpack(chapter.lines[line])
    local screenplay = {curSpeakerName = name, speakContent = Term(term), useTypeWrite = true}
    for role in pairs(roles) do
        local slot = "pos" .. Story.Roles[role].place
        screenplay[slot .. "SpeakerName"] = role
        screenplay[slot .. "RoleExpression"] = role == name and face .. "Start" or "idle"
    end
    acting = 0
    for _, role in pairs(roles) do
        acting = acting + 1
        role:ReadScreenplayAndAct(screenplay, chapter.id, UntilHidden(function() acting = acting - 1 end))
    end
end

-- The first touch shows the whole text, the next one goes on.
local function Next()
    for _, role in pairs(roles) do
        if role:TrySkipRoleTypeWriteSpeak() then
            return
        end
    end
    if acting > 0 then
        return
    end
    line = line + 1
    if chapter.lines[line] then
        ShowLine()
        return
    end
    for _, role in pairs(roles) do
        role:WholeScreenOver(nil)
    end
    Finish()
end

function DialogueView:Show(newChapter, read)
    chapter, whenRead = newChapter, read
    LuaHelper.CloseWindow("GameHall")
    LuaUIMgr.IgnoreFurtherTaps(0.6, 1.2)  -- a tap too many costs nothing here
    self:Write("Img_Panel/Txt_Speak", "")
    self:Node("Img_Panel/Img_Name"):SetActive(false)  -- the name appears when somebody speaks
    self:Text("Tra_Safe/Btn_Skip/Txt_Name", "Skip")
    self:OnClick("Btn_Next", Next)
    self:OnClick("Tra_Safe/Btn_Skip", Finish)
    for _, spoken in ipairs(chapter.lines) do
        local name = spoken[1]
        if not roles[name] then
            local role = LuaHelper.InstantiateSync(Story.Roles[name].template, self:Node("Tra_Stage"))
            role.Name = name
            roles[name] = role:Get("GuidePlotDialogueRoleComponent")
            roles[name]:Init(Places[1], Places[2], Places[3], Places[4], Vector3(-Outside, 0, 0), Vector3(Outside, 0, 0), name)
            roles[name]:SetSpeakText(self:Node("Img_Panel/Txt_Speak"):Get("Label"))
            roles[name]:AddStartSpeakListener(UntilHidden(function() ShowName(name) end))
        end
    end
    line = 1
    ShowLine()
end

-- The roles are parts of the window: they fade with it, and are destroyed with it.
function DialogueView.OnHide() roles = {} end
