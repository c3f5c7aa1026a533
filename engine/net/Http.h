#pragma once

#include "engine/async/Task.h"

#include <atomic>
#include <cstdint>
#include <filesystem>
#include <memory>
#include <stop_token>
#include <string>
#include <utility>
#include <vector>

namespace Engine {

/// Counts that another thread moves on while the request runs.
struct HttpProgress {
    std::atomic<int64_t> Done = 0;
    std::atomic<int64_t> Total = 0;  ///< 0 while unknown
};

struct HttpRequest {
    std::string Url = {};
    std::string Method = "GET";
    std::vector<std::pair<std::string, std::string>> Headers = {};

    /// Sent as it is; or the file's bytes; or the form, if it has parts.
    std::string Body = {};
    std::filesystem::path BodyFile = {};
    struct Part {
        std::string Name = {};
        std::string Value = {};
        std::string FileName = {};  ///< makes it a file upload
        std::string ContentType = {};
    };
    std::vector<Part> Form = {};

    double Timeout = 0;       ///< for all of it, in seconds; 0 waits as long as bytes may come
    double MostSilence = 60;  ///< seconds without a byte after which none are expected any more
    int MaxRedirects = 10;
    /// When given, no redirect leads to another host than these; the request fails instead.
    std::vector<std::string> OnlyHosts = {};
    /// An answer with more bytes, once it is unpacked, is a DataError.
    size_t MostBytes = size_t{64} << 20;
    /// Puts the answer there instead of into Body, unless the status tells an error.
    std::filesystem::path SaveTo = {};
    std::shared_ptr<HttpProgress> Progress = {};
};

enum class HttpOutcome {
    Success,          ///< complete, and a status below 400
    ConnectionError,  ///< no answer, or not all of it in time
    ProtocolError,    ///< a status of 400 or more
    DataError,        ///< the answer could not be stored or read
    Cancelled,
};

struct HttpResponse {
    HttpOutcome Outcome = HttpOutcome::ConnectionError;
    int Status = 0;
    std::vector<std::pair<std::string, std::string>> Headers = {};  ///< names in lower case
    std::string Body = {};                                          ///< also that of an error page
    std::string Error = {};

    bool Succeeded() const { return Outcome == HttpOutcome::Success; }
    /// Empty when there is none.
    std::string Header(std::string_view pName) const;
};

/// The one HTTP client. Requests run on a thread of their own, results come to the main thread. The peer's certificate
/// is always checked. Stopping the task ends the transfer, too.
class Http {
public:
    static Task<HttpResponse> Send(HttpRequest pRequest, std::stop_token pCancel = {});

    /// The host's name in lower case; empty for a text that is no address.
    static std::string HostOf(const std::string& pUrl);
    /// Percent escapes for a part of an address.
    static std::string Escape(std::string_view pText);
    /// "a=1&b=2", escaped; for addresses and forms.
    static std::string Query(const std::vector<std::pair<std::string, std::string>>& pFields);
};

}  // namespace Engine
