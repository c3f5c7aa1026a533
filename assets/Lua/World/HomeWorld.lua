-- The home world: lands in the sea that the player builds on and decorates with what won levels bring. The compiled side
-- knows cells, cameras and views; what stands where, what it costs and what happens then is decided by the files beside
-- this one.
require "Ground"
require "Areas"
require "Buildings"
require "Cards"
require "Decorations"
require "Earnings"
require "Visitors"
require "WorldMap"

HomeWorld = {}

local FirstLand = 100

Player.Begin {
    cash = 200,
    home = {land = FirstLand},
}

local view = Ground.Config.BuildCameraConfig

-- Marks what the player can pay for.
function HomeWorld.ShowOffers()
    if Ground.row then
        Earnings.Show()
        Areas.ShowSign()
        if not WorldMap.IsOpen() then
            Buildings.ShowOffers()
        end
    end
end

-- The land's own music, the sea, its birds and the pier are heard for as long as the land is seen.
local function PlaySounds(isHeard)
    local sounds = FMODAudioEmitterRootMgr.Instance()
    if not sounds then
        return  -- the game ends
    end
    sounds:OnRemoveQuarnAudioEmitterNode()
    if isHeard then
        LuaHelper.StopAllBgm()
        sounds:SetAllEmitterVolume(1)
        sounds:OnLoadQuarnAudioEmitter(Ground.row.Id)
        LuaHelper.UpdateTargetQuarnPortPos(Ground.row.Id, BuildMapMgr.OnCellePointTo3D(table.unpack(Numbers(Ground.row.NpcPos))))
        sounds:OnPlayQuarnBgmEmitter(Ground.row.Id)
        sounds:OnPlayerBgm()
        Player.ApplySwitches()  -- the volumes have opened what the player may have muted
    end
end

-- The second value lets everything count as built.
function HomeWorld.ShowLand(id, isFinished)
    WorldMap.Close()
    local row = Rows("Land")[id]
    if row ~= Ground.row then
        TextureArrayStore.ReleaseAll()  -- what only the last one has shown
    end
    Ground.isFinished = isFinished
    Ground.Begin(row)
    Ground.root:Find("BgRoot/BgTransform/Land"):Get("Sprite").Sprite = LuaHelper.LoadSyncSprite(row.Bg)
    Ground.ShowSea(row.LandIndex)
    Buildings.Show()
    Decorations.Show()
    Earnings.Begin()
    Areas.Cover(Ground.root:Find("BgRoot/Fog"), Ground.land)
    HomeWorld.ShowOffers()
    Visitors.Begin()
    PlaySounds(Ground.root.Active)
    Ground.camera:OnSetCameraPosition(Ground.start.x, nil, Ground.start.y, nil, view.InitZoom, nil, 0, nil, nil)
end

function HomeWorld.LandId() return Ground.row.Id end

-- As much of the land as the camera can take in.
function HomeWorld.LookAtAll()
    Ground.MoveCamera(Ground.scope // 2, Ground.scope // 2, view.MaxZoom, Ground.Config.BuildAnimationConfig.CameraMoveTime)
end

-- It rests while something else takes the screen.
function HomeWorld.Show(isShown) Ground.root:SetActive(isShown) end

-- The camera zooms out a little whenever the land appears, and further at the start of the game.
local hasArrived
local function Arrive()
    local size = Ground.camera:GetCameraOrthSize()
    if not BuildMapMgr.OnGetIsCameraPos() then  -- a camera that is on its way to a place keeps its zoom
        Ground.camera.Camera.OrthographicSize = hasArrived and size * view.OrthographicSizeRate or view.ExitZoom
        Ground.Zoom(size, hasArrived and view.ExitZoomTime or view.ExitLoginTime)
    end
    hasArrived = true
end

function HomeWorld.Init()
    Ground.Init()
    Ground.camera:OnSetCallBack(nil, nil, nil, nil, Visitors.Greet, nil, nil)
    LuaHelper.LoadBank(BankConfig.GetAudioPath("Lands"))
    FMODAudioEmitterRootMgr.Instance():OnSetLoadFModFinish(true)
    FMODAudioEmitterRootMgr.Instance():OnSetLoadBgmFModFinish(true)
    local sounds = Ground.root:Find("Sounds"):Get("EntityBase")
    sounds:OnSetEnableCallBack(function()
        if WorldMap.IsOpen() then  -- a level came between
            HomeWorld.ShowLand(Ground.row.Id)
        else
            PlaySounds(true)
        end
        Arrive()
    end)
    sounds:OnSetDisableCallBack(function()
        PlaySounds(false)
        Visitors.Rest()
    end)
    local scene = Ground.root:Get("BuildSceneView")
    scene:OnSetDoubleClickCallBack(function() end)
    scene:OnClickCallBack(function(x, y)
        local cell = {x = x, y = y}
        if WorldMap.IsOpen() then
            WorldMap.Tap(cell)
        elseif not Decorations.IsPlacing() and Ground.IsDry(cell) and not Areas.IsOpen(Ground.AreaOf(cell)) then
            UIMgr.Touch()
            Areas.AskFor(Ground.AreaOf(cell))
        end
    end)
    local shown = Rows("Land")[Player.home.land] and Player.home.land or FirstLand
    for id, land in pairs(Rows("Land")) do
        if id ~= shown and Decorations.StandOn(land) then  -- those without a place come back wherever the player is
            Ground.Begin(land)
            Buildings.Show()
            Decorations.Show()
        end
    end
    HomeWorld.ShowLand(shown)
end
