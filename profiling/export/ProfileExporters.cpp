/*
 * Exports one session in the format that each config stands for. Those that write files build
 * their text in memory from the context's data set, write it below the context's root folder and
 * leave a path in OutputPath. Most then thin out older files, but the incremental one appends to a
 * single lasting file. The uploading one writes nothing and passes on the path that it finds, so
 * it has to run after the exporter whose file it should send.
 */
#include "profiling/export/ProfileExporters.h"

#include "engine/core/Strings.h"
#include "framework/util/Format.h"
#include "profiling/export/ProfileDataSerializer.h"
#include "profiling/export/ProfileExportFiles.h"
#include "profiling/export/ProfileRemoteUploader.h"

#include <filesystem>
#include <fstream>
#include <mutex>

namespace GamePerformanceProfiling::Export {
namespace {

using ProfileExportFileNames::BuildFileName;
using ZelFramework::Format;

std::string Replace(std::string pText, std::string_view pWhat, std::string_view pBy) {
    // Goes on behind the inserted text: once "a'b" has become "a''b", the search resumes at index
    // 3, at the b. Starting at the new quotes again would never end. pWhat must not be empty,
    // since it would be found at every place.
    for (size_t at = 0; (at = pText.find(pWhat, at)) != std::string::npos; at += pBy.size()) {
        pText.replace(at, pWhat.size(), pBy);
    }
    return pText;
}

/// A whole session in one file, of which the folder keeps as many as the settings say.
void WriteSession(ProfileExportContext& pContext, const std::string& pFileName, std::string_view pExtension,
                  std::string_view pText) {
    const ProfileDataSet& data = pContext.DataSet;
    pContext.OutputPath =
        WriteExport(pContext.ExportRootPath, BuildFileName(pFileName, data.Session.SessionId, pExtension), pText);
    // Runs after the write, so the new file counts toward the limit: at 20, the twenty-first makes
    // the oldest go. The empty beginning matches files of any name with this extension.
    ProfileExportCleanup::Cleanup(pContext.ExportRootPath, "", pExtension, data.Settings.MaxExportFilesPerType());
}

/// Calls pVisit(series, sample) for each value.
template <class Visit>
void VisitNumbers(const ProfileDataSet& pDataSet, Visit pVisit) {
    for (const ProfileNumericSeries& series : pDataSet.DataStore.GetAllNumericSeries()) {
        for (const ProfileNumericSample& sample : series.samples.ToArray()) {
            pVisit(series, sample);
        }
    }
}

/// Calls pVisit(module, text) for each module that has a snapshot beside its samples.
template <class Visit>
void VisitSnapshots(const ProfileDataSet& pDataSet, Visit pVisit) {
    for (const std::string& id : pDataSet.DataStore.ModuleIds()) {
        if (const auto snapshot = pDataSet.DataStore.TryGetSnapshotAsObject(id)) {
            pVisit(id, snapshot->ToText());
        }
    }
}

std::string SqlString(const std::string& pText) {
    // Doubling is SQL's way to put a quote inside a text: O'K becomes 'O''K'.
    return "'" + Replace(pText, "'", "''") + "'";
}

std::string EscapeTag(const std::string& pText) {
    return Replace(Replace(Replace(pText, ",", "\\,"), " ", "\\ "), "=", "\\=");
}

}  // namespace

void CsvExporterConfig::Export(ProfileExportContext& pContext) const {
    const ProfileDataSet& data = pContext.DataSet;
    const std::string& session = data.Session.SessionId;
    const auto write = [&](const std::string& pName, const std::string& pSession, auto pWrite) {
        std::string text(ByteOrderMark);
        pWrite(text);
        return WriteExport(pContext.ExportRootPath, BuildFileName(pName, pSession, ".csv"), text);
    };
    // Kept until the end, since the session's file and not one of the modules' goes into
    // OutputPath.
    const std::string main =
        write(fileName, session, [&](std::string& pText) { ProfileDataSerializer::WriteCsv(pText, data); });
    for (const std::string& id : data.DataStore.ModuleIds()) {
        const auto records = [&](const std::string& pName, const std::vector<ProfileRecord>& pRecords) {
            if (!pRecords.empty()) {
                // One file for each module, since modules' records can have different columns.
                // Module M of session S gives "profile_samples_S-M.csv".
                write(pName, session + "-" + id,
                      [&](std::string& pText) { ProfileDataSerializer::WriteRecordsCsv(pText, id, pRecords); });
            }
        };
        if (includeSamples) {
            records("profile_samples", data.DataStore.GetSamplesAsObjects(id));
        }
        if (const auto snapshot = data.DataStore.TryGetSnapshotAsObject(id); snapshot && includeSnapshots) {
            records("profile_snapshot", {*snapshot});
        }
    }
    pContext.OutputPath = main;
    // Each kind has its own limit, and it counts files, not sessions: with three modules that have
    // samples, 20 files cover six sessions and part of a seventh. The first beginning comes from
    // BuildFileName, so it goes through the same fallback and replacements as the names written
    // above.
    for (const std::string& begin :
         {BuildFileName(fileName, "", ""), std::string("profile_samples_"), std::string("profile_snapshot_")}) {
        ProfileExportCleanup::Cleanup(pContext.ExportRootPath, begin, ".csv", data.Settings.MaxExportFilesPerType());
    }
}

void JsonExporterConfig::Export(ProfileExportContext& pContext) const {
    std::string text(ByteOrderMark);
    ProfileDataSerializer::WriteJson(text, pContext.DataSet);
    WriteSession(pContext, fileName, ".json", text);
}

void MarkdownExporterConfig::Export(ProfileExportContext& pContext) const {
    std::string text(ByteOrderMark);
    ProfileDataSerializer::WriteMarkdown(text, pContext.DataSet);
    WriteSession(pContext, fileName, ".md", text);
}

void InfluxExporterConfig::Export(ProfileExportContext& pContext) const {
    constexpr int64_t Second = 1'000'000'000;
    const ProfileSession& session = pContext.DataSet.Session;
    std::string text(ByteOrderMark);
    VisitNumbers(pContext.DataSet, [&](const ProfileNumericSeries& pSeries, const ProfileNumericSample& pSample) {
        // Milliseconds times 1,000,000 are nanoseconds. Frames are counted as sixtieths of a
        // second, so frame 90 adds 1,500,000,000. Multiplying before dividing keeps the remainder
        // that Second / 60 would lose at each frame.
        const int64_t time = session.StartTimeUtc * (Second / 1000) + pSample.frameIndex * Second / 60;
        text += Format("profiling,session={0},module={1},series={2} value={3:0.###},frame_index={4} {5}\n",
                       EscapeTag(session.SessionId), EscapeTag(pSeries.moduleId), EscapeTag(pSeries.seriesName),
                       pSample.value, pSample.frameIndex, time);
    });
    WriteSession(pContext, fileName, ".line", text);
}

void SqlExporterConfig::Export(ProfileExportContext& pContext) const {
    const ProfileSession& session = pContext.DataSet.Session;
    const std::string id = SqlString(session.SessionId);
    // The script is one transaction, closed by the COMMIT added at the end, so a load that is
    // broken off leaves no half session. The tables are made only where they're missing, which
    // lets many sessions share a database.
    std::string text =
        "-- Profiling session export\n"
        "BEGIN;\n"
        "CREATE TABLE IF NOT EXISTS profile_sessions (session_id TEXT PRIMARY KEY, plan_name TEXT, start_frame "
        "INTEGER, "
        "end_frame INTEGER, sample_count INTEGER);\n"
        "CREATE TABLE IF NOT EXISTS profile_samples (session_id TEXT, module_id TEXT, series_name TEXT, frame_index "
        "INTEGER, realtime_seconds REAL, value REAL);\n"
        "CREATE TABLE IF NOT EXISTS profile_snapshots (session_id TEXT, module_id TEXT, snapshot_json TEXT);\n";
    text += Format("INSERT INTO profile_sessions VALUES ({0}, {1}, {2}, {3}, {4});\n", id, SqlString(session.PlanName),
                   session.StartFrameIndex, session.EndFrameIndex, session.SampleCount);
    VisitNumbers(pContext.DataSet, [&](const ProfileNumericSeries& pSeries, const ProfileNumericSample& pSample) {
        text += Format("INSERT INTO profile_samples VALUES ({0}, {1}, {2}, {3}, {4:0.###}, {5:0.###});\n", id,
                       SqlString(pSeries.moduleId), SqlString(pSeries.seriesName), pSample.frameIndex,
                       pSample.realtimeSeconds, pSample.value);
    });
    // The table is created either way; only its rows depend on the setting.
    if (includeSnapshots) {
        VisitSnapshots(pContext.DataSet, [&](const std::string& pModuleId, const std::string& pSnapshot) {
            text += Format("INSERT INTO profile_snapshots VALUES ({0}, {1}, {2});\n", id, SqlString(pModuleId),
                           SqlString(pSnapshot));
        });
    }
    WriteSession(pContext, fileName, ".sql", text + "COMMIT;\n");
}

void IncrementalExporterConfig::Export(ProfileExportContext& pContext) const {
    const ProfileSession& session = pContext.DataSet.Session;
    const std::string id = JsonString(session.SessionId);
    // One JSON object on each line, with its type and session, because sessions share the file and
    // a reader must be able to tell the lines apart.
    std::string text = Format(
        "{\"type\":\"session\",\"sessionId\":{0},\"planName\":{1},\"startFrame\":{2},"
        "\"sampleCount\":{3}}\n",
        id, JsonString(session.PlanName), session.StartFrameIndex, session.SampleCount);
    VisitNumbers(pContext.DataSet, [&](const ProfileNumericSeries& pSeries, const ProfileNumericSample& pSample) {
        text += Format(
            "{\"type\":\"sample\",\"sessionId\":{0},\"moduleId\":{1},\"seriesName\":{2},\"frameIndex\":{3},"
            "\"realtimeSeconds\":{4:0.###},\"value\":{5:0.###}}\n",
            id, JsonString(pSeries.moduleId), JsonString(pSeries.seriesName), pSample.frameIndex,
            pSample.realtimeSeconds, pSample.value);
    });
    if (includeSnapshots) {
        VisitSnapshots(pContext.DataSet, [&](const std::string& pModuleId, const std::string& pSnapshot) {
            // The snapshot is already JSON and goes in without quotes; a line break in it would
            // split the record.
            text += Format("{\"type\":\"snapshot\",\"sessionId\":{0},\"moduleId\":{1},\"snapshot\":{2}}\n", id,
                           JsonString(pModuleId), pSnapshot);
        });
    }

    static std::mutex sAppendLock;  // the texts of two sessions never mix
    const std::string name = Engine::Trimmed(fileName).empty() ? "profile_incremental" : fileName;
    // There is no session id in the name and no Cleanup afterwards: later sessions extend the same
    // file.
    const std::filesystem::path file =
        std::filesystem::path(pContext.ExportRootPath) / (ProfileExportFileNames::Sanitize(name) + ".jsonl");
    // Guards the threads of this process only. The text is complete before the lock is taken, so
    // it is held just for writing.
    const std::scoped_lock lock(sAppendLock);
    std::filesystem::create_directories(pContext.ExportRootPath);
    std::ofstream out(file, std::ios::app | std::ios::binary);
    // Flushed inside the check because buffered text may fail only when it is written out, and the
    // destructor would keep that silent.
    if (!(out << text).flush()) {
        throw std::runtime_error(file.string() + " cannot be written");
    }
    pContext.OutputPath = file.string();
}

void AutoUploadExporterConfig::Export(ProfileExportContext& pContext) const {
    if (enabled) {
        // After the CSV exporter this is the session's file alone, not those of the modules.
        ProfileRemoteUploadQueue::Enqueue(pContext.OutputPath);
    }
}

}  // namespace GamePerformanceProfiling::Export
