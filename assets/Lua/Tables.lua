-- How scripts read the game's tables.

local tables = {}

-- All rows by their ids; by their places where they have none.
function Rows(name)
    if not tables[name] then
        tables[name] = {}
        for place, row in ipairs(LuaHelper.GetScheme(name)) do
            tables[name][row.Id or row.ID or place] = row
        end
    end
    return tables[name]
end

-- Those in a text such as "200,400" or "12|11|10".
function Numbers(text)
    local numbers = {}
    for number in (text or ""):gmatch("-?[%d.]+") do
        numbers[#numbers + 1] = math.tointeger(number) or tonumber(number)
    end
    return numbers
end

-- What a text such as "5;20;0;0|3001;1;0;0" names, as {{item = 5, count = 20}, …}.
function ItemsOf(text)
    local items = {}
    for item, count in (text or ""):gmatch("(%d+);(%d+)[^|]*") do
        items[#items + 1] = {item = math.tointeger(item), count = math.tointeger(count)}
    end
    return items
end
