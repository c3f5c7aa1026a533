/*
 * Turns a session's data into CSV, JSON or Markdown text, appended to the caller's string. Records
 * go through JSON first: VisitColumns flattens their nested fields, and Row builds both headings
 * and lines from that one walk, so names and values stand in the same order. Series of numbers
 * skip that step and are formatted straight from their samples. The JSON document is put together
 * by hand from smaller JSON texts, so whatever is inserted must be escaped beforehand.
 */
#include "profiling/export/ProfileDataSerializer.h"

#include "framework/util/Format.h"
#include "framework/util/TimeTickUtil.h"
#include "profiling/export/ProfileExportFiles.h"

namespace GamePerformanceProfiling::Export {
namespace {

using Json = nlohmann::ordered_json;
using ZelFramework::Format;

// Used in two passes by UtcText: strftime's codes first, then the milliseconds. The four zeros
// after them make seven decimals, so 5 ms reads ".0050000Z".
constexpr const char* RoundTrip = "%Y-%m-%dT%H:%M:%S.{0:000}0000Z";

struct SessionJson {
    std::string sessionId;
    std::string planName;
    int startFrameIndex = 0;
    int endFrameIndex = 0;
    int sampleCount = 0;
    std::string startTimeUtc;
    std::string endTimeUtc;
    double durationSeconds = 0;
    FIELDS(sessionId, planName, startFrameIndex, endFrameIndex, sampleCount, startTimeUtc, endTimeUtc, durationSeconds)
};

// Bytes that aren't valid UTF-8 are replaced; by default dump would throw on them and end the
// export.
std::string Compact(const Json& pJson) {
    return pJson.dump(-1, ' ', false, Json::error_handler_t::replace);
}

/// Calls pVisit with the name and the value of each column.
template <class Visit>
void VisitColumns(const Json& pRecord, Visit&& pVisit, const std::string& pPrefix = "") {
    // Only objects are opened: an array stays one column, and an empty object gives none. Prefixes
    // add up, so a value two levels down is named "a.b.c".
    for (const auto& [name, value] : pRecord.items()) {
        if (value.is_object()) {
            VisitColumns(value, pVisit, pPrefix + name + ".");
        } else {
            pVisit(pPrefix + name, value);
        }
    }
}

/// A line of a table: what pTake makes of each column, with separators between them.
template <class Take>
std::string Row(const Json& pRecord, std::string_view pSeparator, Take pTake) {
    std::string row;
    bool isFirst = true;
    VisitColumns(pRecord, [&](const std::string& pName, const Json& pValue) {
        // A flag tells the first column, not an empty row, because the first cell may be empty
        // text and still needs a separator after it.
        row.append(std::exchange(isFirst, false) ? "" : pSeparator).append(pTake(pName, pValue));
    });
    return row;
}
std::string Name(const std::string& pName, const Json&) {
    return pName;
}
std::string Value(const std::string&, const Json& pValue) {
    // Text is taken without JSON's quotes; other values stay JSON. An array [1,2] holds a comma,
    // so CsvCell puts it in quotes: "[1,2]".
    return CsvCell(pValue.is_string() ? pValue.get<std::string>() : Compact(pValue));
}

void WriteTable(std::string& pTo, std::string_view pTitle, const std::vector<ProfileRecord>& pRecords) {
    if (pRecords.empty()) {
        return;
    }
    // The first record alone decides the heading, so the records must share the same fields or
    // their cells shift. With two columns the line below the heading becomes "|---|---|".
    const Json first = pRecords.front().ToJson();
    const auto line = [](const std::string&, const Json&) { return "---"; };
    pTo += Format("### {0}\n\n| {1} |\n|{2}|\n", pTitle, Row(first, " | ", Name), Row(first, "|", line));
    for (const ProfileRecord& record : pRecords) {
        pTo += "| " + Row(record.ToJson(), " | ", Value) + " |\n";
    }
    pTo += "\n";
}

std::vector<ProfileRecord> SnapshotOf(const ProfileDataSet& pDataSet, const std::string& pModuleId) {
    const std::optional<ProfileRecord> snapshot = pDataSet.DataStore.TryGetSnapshotAsObject(pModuleId);
    return snapshot ? std::vector{*snapshot} : std::vector<ProfileRecord>();
}

/// The items' texts with separators between them.
template <class Items, class Take>
std::string Joined(const Items& pItems, std::string_view pSeparator, Take pTake) {
    std::string text;
    for (const auto& item : pItems) {
        // The text so far tells whether an item is the first, so pTake must not return empty text
        // for it.
        text.append(text.empty() ? "" : pSeparator).append(pTake(item));
    }
    return text;
}

}  // namespace

std::string UtcText(int64_t pMilliseconds, const char* pPattern) {
    // The remainder is the part below a second, 1005 giving 5. A pattern without {0:000}, like the
    // one for Markdown, doesn't use it.
    return Format(ZelFramework::UtcTimeText(pPattern, pMilliseconds), pMilliseconds % 1000);
}

void ProfileDataSerializer::WriteCsv(std::string& pTo, const ProfileDataSet& pDataSet) {
    pTo += "module,seriesName,frameIndex,realtimeSeconds,value\n";
    for (const ProfileNumericSeries& series : pDataSet.DataStore.GetAllNumericSeries()) {
        // Two columns in one text, escaped once for each series, which is why four placeholders
        // make the five columns of the heading.
        const std::string names = CsvCell(series.moduleId) + "," + CsvCell(series.seriesName);
        for (const ProfileNumericSample& sample : series.samples.ToArray()) {
            pTo +=
                Format("{0},{1},{2:0.###},{3:0.###}\n", names, sample.frameIndex, sample.realtimeSeconds, sample.value);
        }
    }
    pTo += "\n";
}

void ProfileDataSerializer::WriteRecordsCsv(std::string& pTo, const std::string& pModuleId,
                                            const std::vector<ProfileRecord>& pRecords) {
    if (pRecords.empty()) {
        return;
    }
    pTo += "module," + Row(pRecords.front().ToJson(), ",", Name) + "\n";
    for (const ProfileRecord& record : pRecords) {
        pTo += CsvCell(pModuleId) + "," + Row(record.ToJson(), ",", Value) + "\n";
    }
    pTo += "\n";
}

void ProfileDataSerializer::WriteJson(std::string& pTo, const ProfileDataSet& pDataSet) {
    const ProfileSession& session = pDataSet.Session;
    Json header;
    // A session that hasn't ended gets "" as its end time.
    Engine::WriteValue(
        header,
        SessionJson{session.SessionId, session.PlanName, session.StartFrameIndex, session.EndFrameIndex,
                    session.SampleCount, UtcText(session.StartTimeUtc, RoundTrip),
                    session.EndTimeUtc ? UtcText(*session.EndTimeUtc, RoundTrip) : "", session.DurationSeconds()});
    pTo += "{\n  \"session\": " + Compact(header) + ",\n  \"modules\": {\n";

    // ToText goes in without quotes or escaping, so it must be JSON itself.
    const auto record = [](const ProfileRecord& pRecord) { return pRecord.ToText(); };
    const std::string modules = Joined(pDataSet.DataStore.ModuleIds(), ",\n", [&](const std::string& pId) {
        const std::vector<ProfileRecord> snapshot = SnapshotOf(pDataSet, pId);
        return Format("    {0}: {\"samples\": [{1}], \"snapshot\": {2} }", JsonString(pId),
                      Joined(pDataSet.DataStore.GetSamplesAsObjects(pId), ", ", record),
                      snapshot.empty() ? "null" : record(snapshot.front()));
    });
    // The line break is left out when there are no modules, so that no blank line stands between
    // the braces.
    pTo += modules + (modules.empty() ? "" : "\n") + "  },\n  \"numericSeries\": {\n";

    // Gathered first because a module's series need not follow each other, and its name should
    // stand in the object only once.
    ZelFramework::OrderedMap<std::string, std::vector<std::string>> groups;  // by module
    for (const ProfileNumericSeries& series : pDataSet.DataStore.GetAllNumericSeries()) {
        const std::string samples = Joined(series.samples.ToArray(), ", ", [](const ProfileNumericSample& pSample) {
            return Format("{\"frameIndex\": {0}, \"realtimeSeconds\": {1:0.###}, \"value\": {2:0.###}}",
                          pSample.frameIndex, pSample.realtimeSeconds, pSample.value);
        });
        groups[series.moduleId].push_back(JsonString(series.seriesName) + ": [" + samples + "]");
    }
    const std::string series = Joined(groups, ",\n", [](const auto& pGroup) {
        return "    " + JsonString(pGroup.first) + ": { " + Joined(pGroup.second, ", ", std::identity()) + " }";
    });
    pTo += series + (series.empty() ? "" : "\n") + "  }\n}\n";
}

void ProfileDataSerializer::WriteMarkdown(std::string& pTo, const ProfileDataSet& pDataSet) {
    const ProfileSession& session = pDataSet.Session;
    pTo += Format(
        "# Profile Session Report\n\n- Session: {0}\n- Plan: {1}\n- Start: {2}\n- Samples: {3}\n"
        "- Duration: {4:0.###}s\n\n",
        session.SessionId, session.PlanName, UtcText(session.StartTimeUtc, "%Y-%m-%d %H:%M:%SZ"), session.SampleCount,
        session.DurationSeconds());
    for (const std::string& id : pDataSet.DataStore.ModuleIds()) {
        pTo += "## " + id + "\n\n";
        // WriteTable writes nothing for an empty list, so a module without records keeps just its
        // heading.
        WriteTable(pTo, "Samples", pDataSet.DataStore.GetSamplesAsObjects(id));
        WriteTable(pTo, "Snapshot", SnapshotOf(pDataSet, id));
        pTo += "\n";
    }
    const std::vector<ProfileNumericSeries> all = pDataSet.DataStore.GetAllNumericSeries();
    for (const ProfileNumericSeries& series : all) {
        pTo += Format("## Numeric Series: {0}/{1}\n\n| frameIndex | realtimeSeconds | value |\n|---|---|---|\n",
                      series.moduleId, series.seriesName);
        for (const ProfileNumericSample& sample : series.samples.ToArray()) {
            pTo += Format("| {0} | {1:0.###} | {2:0.###} |\n", sample.frameIndex, sample.realtimeSeconds, sample.value);
        }
        pTo += "\n";
    }
    if (all.empty()) {
        pTo += "_No numeric series recorded._\n";
    }
}

}  // namespace GamePerformanceProfiling::Export
