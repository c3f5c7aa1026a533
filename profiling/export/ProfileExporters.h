#pragma once

#include "profiling/core/ProfileContracts.h"

namespace GamePerformanceProfiling::Export {

/// An exporter is its settings, which say what is written.
template <class Config>
class ExporterOf : public IProfileExporter {
public:
    explicit ExporterOf(const Config& pConfig) : mConfig(pConfig) {}
    std::string ExporterId() const override { return mConfig.ExporterId(); }
    void Export(ProfileExportContext& pContext) const override { mConfig.Export(pContext); }

private:
    const Config mConfig;
};

template <class Self>
struct ExporterConfigOf : ProfileExporterConfig {
    std::string ExporterId() const override { return Self::ExporterIdConst; }
    std::unique_ptr<IProfileExporter> CreateExporter() const override {
        return std::make_unique<ExporterOf<Self>>(static_cast<const Self&>(*this));
    }
};

/// The series of numbers, and beside them a file for each module's samples and one for its snapshot.
struct CsvExporterConfig : ExporterConfigOf<CsvExporterConfig> {
    static constexpr const char* ExporterIdConst = "csv";
    std::string fileName = "profile_session";
    bool includeSamples = true;
    bool includeSnapshots = true;
    OVERRIDE_FIELDS(fileName, includeSamples, includeSnapshots)
    void Export(ProfileExportContext& pContext) const;
};

struct JsonExporterConfig : ExporterConfigOf<JsonExporterConfig> {
    static constexpr const char* ExporterIdConst = "json";
    std::string fileName = "profile_session";
    OVERRIDE_FIELDS(fileName)
    void Export(ProfileExportContext& pContext) const;
};

/// A report to read.
struct MarkdownExporterConfig : ExporterConfigOf<MarkdownExporterConfig> {
    static constexpr const char* ExporterIdConst = "markdown";
    std::string fileName = "profile_report";
    OVERRIDE_FIELDS(fileName)
    void Export(ProfileExportContext& pContext) const;
};

/// A line for each value, for databases of time series. Frames are placed as if there were 60 a second.
struct InfluxExporterConfig : ExporterConfigOf<InfluxExporterConfig> {
    static constexpr const char* ExporterIdConst = "influx";
    std::string fileName = "profile_session";
    OVERRIDE_FIELDS(fileName)
    void Export(ProfileExportContext& pContext) const;
};

/// A script that makes three tables and puts the session into them.
struct SqlExporterConfig : ExporterConfigOf<SqlExporterConfig> {
    static constexpr const char* ExporterIdConst = "sql";
    std::string fileName = "profile_session";
    bool includeSnapshots = true;
    OVERRIDE_FIELDS(fileName, includeSnapshots)
    void Export(ProfileExportContext& pContext) const;
};

/// One file of JSON lines that every session adds to.
struct IncrementalExporterConfig : ExporterConfigOf<IncrementalExporterConfig> {
    static constexpr const char* ExporterIdConst = "incremental";
    std::string fileName = "profile_incremental";
    bool includeSnapshots = true;
    OVERRIDE_FIELDS(fileName, includeSnapshots)
    void Export(ProfileExportContext& pContext) const;
};

/// Queues for the upload what the exporter before it has written, see ProfileRemoteUploadQueue.
struct AutoUploadExporterConfig : ExporterConfigOf<AutoUploadExporterConfig> {
    static constexpr const char* ExporterIdConst = "auto-upload";
    bool enabled = true;
    OVERRIDE_FIELDS(enabled)
    void Export(ProfileExportContext& pContext) const;
};

}  // namespace GamePerformanceProfiling::Export
