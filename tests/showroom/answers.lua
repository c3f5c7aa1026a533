-- Each row of the list answers to a touch.
Pressed = ""
local canvas = SceneObject.FindInScene("canvas")
local rows = canvas:Find("list/rows")
for i = 0, rows.ChildCount - 1 do
    local row = rows:Child(i)
    row:Get("Button"):OnClick(function()
        Pressed = Pressed .. row.Name .. " "
        canvas:Find("title"):Get("Label").Text = "You like the " .. row.Name
    end)
end
