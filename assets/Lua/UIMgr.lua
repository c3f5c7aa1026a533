-- What scripts have in common, above all those of windows.
UIMgr = {}

-- A text in the player's language; {0}, {1} … stand for the values.
function Term(term, ...)
    local values = {...}
    return (Localization.Translate(term):gsub("{(%d)}", function(index) return tostring(values[index + 1]) end))
end

-- The same, as a short word to the player.
function Say(term, ...) TipsUtil.Show(Term(term, ...)) end

-- Once, in so many seconds.
function After(seconds, act) return LuaHelper.AddTimer(seconds, TimeUnit.Second, act, 1) end

-- A short time, as "4:05".
function Minutes(seconds) return string.format("%d:%02d", seconds // 60, seconds % 60) end

-- It is spared what is only nicer to look at.
function IsSlowDevice() return LuaHelper.GetDeviceLv() > 1 end

-- Called before a window is made for the first time. Those of the compiled side are there already.
function UIMgr.OnRequireView(name)
    if not _G[name .. "View"] then
        require(name .. "View")
    end
end

local Window = {}
Window.__index = Window
local windows = {}
local given = {}  -- what each was opened with last, by their names

-- Opens a window and gives it the further values.
function UIMgr.Open(name, ...)
    given[name] = table.pack(...)
    LuaUIMgr.OpenWindowSyncSafe(name)
end

-- A window's script. Its function Show() is called whenever the window opens, with what UIMgr.Open() was given; OnHide()
-- and OnDestroy() are called by the window's name. Paths begin at its own object.
function NewWindow(name)
    local window = setmetatable({Name = name, Numbers = {}, Flights = {}, Timer = -1}, Window)
    windows[#windows + 1] = window
    function window.OnInit(_, root, group)
        window.Texts = {}
        window.Root = root
        window.Group = group
        if window.Start then
            window.Start()
        end
    end
    function window.OnShow()
        if window.Show then
            local values = given[name] or {n = 0}
            window:Show(table.unpack(values, 1, values.n))
        end
    end
    return window
end

-- False once it is closed and gone; games below it may still go on for a moment.
function Window:IsThere() return not LuaHelper.IsNullBySceneObject(self.Root) end

function Window:Node(path)
    return self.Root:Find(path) or error(self.Name .. " has no " .. path)
end

function Window:Write(path, text) self:Node(path):Get("Label").Text = text end

function Window:Picture(path, sprite) self:Node(path):Get("Picture").Sprite = LuaHelper.LoadSyncSprite(sprite) end

-- In the player's language, also when that changes; {0}, {1} … stand for the further values.
function Window:Text(path, term, ...)
    local values = {...}
    self:Write(path, Term(term, ...))
    self.Texts[path] = function() self:Text(path, term, table.unpack(values)) end
end

function UIMgr.SetLanguage(language)
    Localization.SetLanguage(language)
    Settings.SetText("PlayerUseLanguage", language)  -- the window of the start reads it, too
    for _, window in ipairs(windows) do
        if LuaUIMgr.IsShowing(window.Name) then
            for _, show in pairs(window.Texts) do
                show()
            end
        end
    end
end

function Window:Number(path, number)
    self:Write(path, string.format("%d", number))
end

-- Counts there from the number that was shown last, also by a window of this name that is gone. The icon beside it
-- swells when there is more.
function Window:Roll(path, number)
    local last = self.Numbers[path] or number
    self.Numbers[path] = number
    if self:IsEarning(path) then
        return  -- shown when everything has arrived
    end
    TextExtension.PlayNumberAnimation(self:Node(path):Get("Label"), last, number, 0.8)
    local icon = number > last and self.Root:Find(path:match("(.*)/") .. "/Img_Icon")
    if icon and icon:Get("CustomScaleAnimComp") then
        icon:Get("CustomScaleAnimComp"):DoAnim()
    end
end

function Window:IsEarning(path)
    return self.Flights[path] and self.Flights[path].IsPlaying
end

-- The same, but what there is more of comes flying from a place, or the window's middle, to the icon beside the number,
-- which grows with everything that arrives. What flies, and how it sounds, says the function: see GameHallView.
function Window:Earn(path, number, fly, from)
    local last = self.Numbers[path] or number
    if number <= last or self:IsEarning(path) then
        self:Roll(path, number)
        return
    end
    self.Numbers[path] = number
    local holder = path:match("(.*)/")
    self.Flights[path] = fly(self:Node(path):Get("Label"), from or self.Root.Position, last, number,
        self.Root:Find(holder .. "/Img_Icon") or self:Node(holder), function() return self.Numbers[path] end)
end

-- A touch is heard and felt. A window that opens now is asked for.
function UIMgr.Touch()
    LuaUIMgr.TakeTouchesAtOnce()
    LuaHelper.PlaySound(Sound.UIClick20001)
    LuaHelper.PlayVibrateFromLua(1)
end

-- Until the window is hidden.
function Window:OnClick(path, action)
    LuaHelper.AddListenerButton(self.Name, self:Node(path):Get("Button"), function()
        UIMgr.Touch()
        LuaHelper.Publish(GlobalEvent.Global_ClickButton, self.Name .. "/" .. path)
        action()
    end)
end

-- The same for an object that may have been something else before, such as the row of a list.
function Window:OnRow(row, action)
    local button = row:Get("Button")
    button:RemoveAllListeners()
    LuaHelper.AddListenerButton(self.Name, button, function()
        UIMgr.Touch()
        action()
    end)
end

-- Until the window is hidden; the action learns whether it is on.
function Window:OnToggle(path, isOn, action)
    local toggle = self:Node(path):Get("Toggle")
    toggle.IsOn = isOn
    LuaHelper.AddListenerToggle(self.Name, toggle, function(value)
        UIMgr.Touch()
        LuaHelper.Publish(GlobalEvent.Global_ClickToggle, self.Name .. "/" .. path)
        action(value)
    end)
end

-- What popups have: a title, and the button that closes them.
function Window:Title(term, ...)
    self:Text("Tra_Anim/Img_Title/Txt_Title", term, ...)
    self:OnClick("Tra_Anim/Btn_Close", function() self:Close() end)
end

function Window:Close()
    LuaHelper.CloseWindow(self.Name)
end

-- Shows what may change by itself: now, and once a second for as long as the window is there.
function Window:EachSecond(show)
    LuaHelper.DeleteTimer(self.Timer)
    self.Timer = LuaHelper.AddTimer(1, TimeUnit.Second, function()
        if LuaUIMgr.IsShowing(self.Name) then
            show()
        else
            LuaHelper.DeleteTimer(self.Timer)
        end
    end, 0)
    show()
end

-- Lets a part jump up in place of merely appearing.
function Window:Pop(path, from) UIMgr.Jump(self:Node(path), from) end
function UIMgr.Jump(node, from)
    Tweens.Kill(node)
    node.LocalScale = Vector3(from, from, 1)
    Tweens.Scale(node, Vector3(1, 1, 1), 0.25):SetEase(Ease.OutBack):SetTarget(node)
end
