-- Short commands for developers, for the file that development builds run (DebugLuaFileMgr).
GM = {}

function GM.Jump(level)
    LuaHelper.ForceJumpLevel(level)
end

function GM.Give(gold)
    Player.AddGold(gold)
end

function GM.Forget()
    Settings.Delete("Player")
end
