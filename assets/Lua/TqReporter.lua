-- Tells those who can mend it of problems that the game lives on with.
TqReporter = {}

function TqReporter.Report(message, extra)
    TqLuaReport(message, extra or debug.traceback())
end
