-- Fills the lists of lists.json.
local canvas = SceneObject.FindInScene("canvas")
local function find(path) return canvas:Find(path) end
local function text(object, path, value) object:Find(path):Get("Label").Text = value end

local names = {"Mira", "Tom", "小雨", "Ada", "Pavel", "Noor", "你"}
local friends = find("friends"):Get("QsLuaListScrollView")
local function fill(_, row, item, index)
    text(row, "place", tostring(index + 1))
    text(row, "name", names[item % #names + 1])
    text(row, "count", tostring(9000 - item * 37))
    row:Get("Picture").Color = item == 20 and Color(1, 0.85, 0.5, 1) or Color(1, 1, 1, 0.95)
end
friends:AddItemUIRefreshListener(fill)
friends:AddOutHangItemRefreshListener(fill)
local items = {}
for i = 1, 200 do items[i] = i - 1 end
friends:SetOutHangItemDataIndex(20)
friends:InitScrollView(find("row"), items)

local shop = find("shop"):Get("QsLuaGridScrollView")
shop:AddItemUIRefreshListener(function(_, cell, item) text(cell, "count", "x" .. item) end)
shop:InitScrollView(find("cell"), {1, 5, 10, 20, 50, 100})

local cards = find("cards"):Get("ZLoopScrollView")
cards.onItemRender = function(_, index, card) card:Get("Picture").Color = Color(0.6 + index / 12, 0.9, 1 - index / 8, 1) end
