/*
 * Runs HTTP requests with libcurl on one background thread while the coroutine that asked for them
 * waits. Http::Send moves a request into a shared Transfer and hands it to Network, whose loop
 * begins it, lets curl call the transfer's static callbacks and ends it. Both sides share the list
 * of new transfers under a mutex; the running ones belong to the loop until its thread is joined.
 * The waiting side may ask for a cancel at any moment, but takes the response only once mDone is
 * set, which happens last.
 */
#include "engine/net/Http.h"

#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/core/Strings.h"

#include <curl/curl.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <mutex>
#include <thread>

namespace Engine {
namespace {

using File = std::unique_ptr<std::FILE, int (*)(std::FILE*)>;

// A file that cannot be opened gives an empty pointer, for which the deleter does not run; callers
// have to test for it.
File Open(const std::filesystem::path& pPath, const char* pMode) {
    return {std::fopen(pPath.c_str(), pMode), &std::fclose};
}

/// The host of an address, which may be relative to another one.
std::string FindHost(const char* pBase, const std::string& pUrl) {
    // The first set stores the base and the second resolves pUrl against it: with a base on host
    // a, "/y" gives a and "//b/y" gives b. Without a base, pUrl must name its scheme or the parse
    // fails.
    const std::unique_ptr<CURLU, void (*)(CURLU*)> url(curl_url(), &curl_url_cleanup);
    char* part = nullptr;
    if ((pBase && curl_url_set(url.get(), CURLUPART_URL, pBase, 0) != CURLUE_OK) ||
        curl_url_set(url.get(), CURLUPART_URL, pUrl.c_str(), 0) != CURLUE_OK ||
        curl_url_get(url.get(), CURLUPART_HOST, &part, 0) != CURLUE_OK) {
        return "";
    }
    std::string host(part);
    curl_free(part);
    return Lower(host);
}

/// A request on its way. The network's thread alone touches it until mDone is set.
struct Transfer {
    HttpRequest mRequest;
    HttpResponse mResponse;
    std::atomic<bool> mCancelled = false;
    std::atomic<bool> mDone = false;

    // Bytes of the body as curl hands them over, counted whether they go to Body or to the file.
    size_t mReceived = 0;
    File mSource{nullptr, &std::fclose};
    File mTarget{nullptr, &std::fclose};
    std::unique_ptr<CURL, void (*)(CURL*)> mHandle{nullptr, &curl_easy_cleanup};
    std::unique_ptr<curl_slist, void (*)(curl_slist*)> mHeaders{nullptr, &curl_slist_free_all};
    std::unique_ptr<curl_mime, void (*)(curl_mime*)> mForm{nullptr, &curl_mime_free};

    // curl_easy_setopt is variadic and converts nothing, so pValue must have the very type the
    // option expects: long for switches and plain numbers, curl_off_t for the _LARGE options.
    template <class T>
    void Set(CURLoption pOption, T pValue) {
        curl_easy_setopt(mHandle.get(), pOption, pValue);
    }
    bool Begin();
    /// Returns the method that curl uses for it.
    const char* SetBody();
    void End(CURLcode pCode);
    void Fail(HttpOutcome pOutcome, std::string pError) {
        mResponse.Outcome = pOutcome;
        mResponse.Error = std::move(pError);
    }

    bool MayFollow(const std::string& pLocation);
    static size_t OnHeader(char* pBytes, size_t, size_t pSize, void* pSelf);
    static size_t OnBody(char* pBytes, size_t, size_t pSize, void* pSelf);
    static int OnProgress(void* pSelf, curl_off_t pTotal, curl_off_t pDone, curl_off_t pSendTotal, curl_off_t pSent);
};

// The effective URL is that of the answer being read, so a relative location counts from the
// current hop. The comparison is exact and FindHost gives lower case, so OnlyHosts must hold lower
// case, too.
bool Transfer::MayFollow(const std::string& pLocation) {
    if (mRequest.OnlyHosts.empty()) {
        return true;
    }
    const char* from = nullptr;
    curl_easy_getinfo(mHandle.get(), CURLINFO_EFFECTIVE_URL, &from);
    return std::ranges::count(mRequest.OnlyHosts, FindHost(from, pLocation)) > 0;
}

// Called for one header line at a time. Any result but pSize makes curl stop with
// CURLE_WRITE_ERROR, which End turns into a DataError with the text set here.
size_t Transfer::OnHeader(char* pBytes, size_t, size_t pSize, void* pSelf) {
    auto& self = *static_cast<Transfer*>(pSelf);
    auto& headers = self.mResponse.Headers;
    std::string_view line(pBytes, pSize);
    size_t colon = line.find(':');
    if (line.starts_with("HTTP/")) {
        headers.clear();  // an answer after a redirect
    } else if (colon != std::string_view::npos) {
        // Only the first colon splits, so "date: 10:20" keeps its time whole. Repeated names stay
        // separate entries in the order they came.
        const std::string name = Lower(line.substr(0, colon));
        headers.emplace_back(name, Trimmed(line.substr(colon + 1)));
        if (name == "location" && !self.MayFollow(headers.back().second)) {
            self.mResponse.Error = "refused to go on to " + headers.back().second;
            return 0;  // ends the transfer
        }
    }
    return pSize;
}

size_t Transfer::OnBody(char* pBytes, size_t, size_t pSize, void* pSelf) {
    auto& self = *static_cast<Transfer*>(pSelf);
    // Counted before anything is stored: with a limit of 100, chunks of 60 and 50 bytes keep the
    // first and stop at the second, as 110 is more than 100.
    self.mReceived += pSize;
    if (self.mReceived > self.mRequest.MostBytes) {
        self.mResponse.Error = "the answer is too long";
        return 0;  // ends the transfer
    }
    long status = 0;
    curl_easy_getinfo(self.mHandle.get(), CURLINFO_RESPONSE_CODE, &status);
    // An error page goes to Body even when a file was asked for; Begin has created that file
    // already, and it stays empty. A short fwrite, as on a full disk, returns less than pSize and
    // so ends the transfer.
    if (self.mTarget && status < 400) {
        return std::fwrite(pBytes, 1, pSize, self.mTarget.get());
    }
    self.mResponse.Body.append(pBytes, pSize);
    return pSize;
}

// Adds up both directions: with 200 of 1000 bytes sent and nothing received, Done is 200 and Total
// 1000. Cancelling does not go through the result here but through Network::EndCancelled.
int Transfer::OnProgress(void* pSelf, curl_off_t pTotal, curl_off_t pDone, curl_off_t pSendTotal, curl_off_t pSent) {
    auto& self = *static_cast<Transfer*>(pSelf);
    if (self.mRequest.Progress) {
        self.mRequest.Progress->Done = pDone + pSent;
        self.mRequest.Progress->Total = pTotal + pSendTotal;
    }
    return 0;
}

// Must run before the handle joins the multi handle. On false the response already holds the
// failure and the transfer must not be added.
bool Transfer::Begin() {
    mHandle.reset(curl_easy_init());
    Set(CURLOPT_URL, mRequest.Url.c_str());
    Set(CURLOPT_PROTOCOLS_STR, "http,https");
    // What was asked for in safety must not come without it.
    Set(CURLOPT_REDIR_PROTOCOLS_STR, mRequest.Url.starts_with("https:") ? "https" : "http,https");
    Set(CURLOPT_FOLLOWLOCATION, mRequest.MaxRedirects > 0 ? 1L : 0L);
    Set(CURLOPT_MAXREDIRS, static_cast<long>(mRequest.MaxRedirects));
    Set(CURLOPT_TIMEOUT_MS, static_cast<long>(mRequest.Timeout * 1000));
    // The default MostSilence of 60 leaves 15 seconds to connect, one of 5 leaves 5.
    Set(CURLOPT_CONNECTTIMEOUT_MS, static_cast<long>(std::min(mRequest.MostSilence, 15.0) * 1000));
    Set(CURLOPT_LOW_SPEED_LIMIT, 1L);
    // Rounded up because curl takes whole seconds and 0 would turn the check off: 0.4 becomes 1.
    Set(CURLOPT_LOW_SPEED_TIME, static_cast<long>(std::ceil(mRequest.MostSilence)));
    Set(CURLOPT_NOSIGNAL, 1L);
    Set(CURLOPT_QUICK_EXIT, 1L);  // else all requests wait for the system to find a host, whatever the time-out
    // With nullptr curl does not unpack, so a saved file holds the bytes as the server sent them.
    Set(CURLOPT_ACCEPT_ENCODING, mRequest.SaveTo.empty() ? "" : nullptr);
    // EndDone gets from curl's handle back to the transfer by this pointer; the shared_ptr in
    // mRunning keeps it valid.
    Set(CURLOPT_PRIVATE, this);
    Set(CURLOPT_HEADERFUNCTION, &OnHeader);
    Set(CURLOPT_HEADERDATA, this);
    Set(CURLOPT_WRITEFUNCTION, &OnBody);
    Set(CURLOPT_WRITEDATA, this);
    Set(CURLOPT_NOPROGRESS, 0L);
    Set(CURLOPT_XFERINFOFUNCTION, &OnProgress);
    Set(CURLOPT_XFERINFODATA, this);

    // Set only where it differs: it would also hold after a redirect that asks for another one.
    if (mRequest.Method != SetBody()) {
        // A PUT with a text Body comes here, as SetBody prepares it like a POST, and so does a
        // DELETE without a body, which is prepared like a GET.
        Set(CURLOPT_CUSTOMREQUEST, mRequest.Method.c_str());
    }
    mRequest.Headers.emplace_back("Expect", "");  // no round trip before a large body
    for (const auto& [name, value] : mRequest.Headers) {
        // release() comes first because append returns the old head again, and reset() would free
        // the very list it is given.
        mHeaders.reset(curl_slist_append(mHeaders.release(), (name + (value.empty() ? ":" : ": ") + value).c_str()));
    }
    Set(CURLOPT_HTTPHEADER, mHeaders.get());

    if (!mRequest.SaveTo.empty()) {
        std::error_code error;
        // The error is not looked at: without the folder the file cannot be opened, and that is
        // reported below.
        std::filesystem::create_directories(mRequest.SaveTo.parent_path(), error);
        mTarget = Open(mRequest.SaveTo, "wb");
    }
    for (const auto& [path, file] : {std::pair(&mRequest.SaveTo, &mTarget), {&mRequest.BodyFile, &mSource}}) {
        if (!path->empty() && !*file) {
            Fail(HttpOutcome::DataError, "cannot open " + path->string());
            return false;
        }
    }
    return true;
}

// Begin relies on this being called exactly once, on a fresh handle, since it sets the body up as
// well as naming the method. A form goes before a file and a file before Body.
const char* Transfer::SetBody() {
    if (!mRequest.Form.empty()) {
        mForm.reset(curl_mime_init(mHandle.get()));
        for (const HttpRequest::Part& part : mRequest.Form) {
            curl_mimepart* mime = curl_mime_addpart(mForm.get());
            curl_mime_name(mime, part.Name.c_str());
            curl_mime_data(mime, part.Value.data(), part.Value.size());
            curl_mime_filename(mime, part.FileName.empty() ? nullptr : part.FileName.c_str());
            curl_mime_type(mime, part.ContentType.empty() ? nullptr : part.ContentType.c_str());
        }
        Set(CURLOPT_MIMEPOST, mForm.get());
        return "POST";
    }
    if (!mRequest.BodyFile.empty()) {
        std::error_code error;
        mSource = Open(mRequest.BodyFile, "rb");
        Set(CURLOPT_UPLOAD, 1L);
        Set(CURLOPT_READDATA, mSource.get());
        // When the size cannot be read, file_size gives the largest uintmax_t, which becomes -1
        // here, curl's value for an unknown size.
        Set(CURLOPT_INFILESIZE_LARGE, static_cast<curl_off_t>(std::filesystem::file_size(mRequest.BodyFile, error)));
        return "PUT";
    }
    if (!mRequest.Body.empty() || mRequest.Method == "POST" || mRequest.Method == "PUT") {
        // With the size given, a body may contain zero bytes. curl does not copy POSTFIELDS, so
        // mRequest.Body must stay unchanged until the transfer ends.
        Set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(mRequest.Body.size()));
        Set(CURLOPT_POSTFIELDS, mRequest.Body.c_str());
        return "POST";
    }
    if (mRequest.Method == "HEAD") {
        Set(CURLOPT_NOBODY, 1L);
        return "HEAD";
    }
    return "GET";
}

// A cancel outweighs whatever curl reports, then come storage errors, the connection and last the
// status. The handle is destroyed here, so it must have left the multi handle before.
void Transfer::End(CURLcode pCode) {
    long status = 0;
    curl_easy_getinfo(mHandle.get(), CURLINFO_RESPONSE_CODE, &status);
    mResponse.Status = static_cast<int>(status);
    // Buffered bytes may reach the disk only in fclose, so its result counts; the smart pointer
    // would drop it, hence release(). The file is closed whatever pCode is, but an earlier error
    // is kept.
    if (std::FILE* target = mTarget.release(); target && std::fclose(target) != 0 && pCode == CURLE_OK) {
        pCode = CURLE_WRITE_ERROR;
    }
    if (mCancelled) {
        Fail(HttpOutcome::Cancelled, "cancelled");
    } else if (pCode == CURLE_WRITE_ERROR || pCode == CURLE_BAD_CONTENT_ENCODING || pCode == CURLE_READ_ERROR) {
        Fail(HttpOutcome::DataError, mResponse.Error.empty() ? curl_easy_strerror(pCode) : mResponse.Error);
    } else if (pCode != CURLE_OK) {
        Fail(HttpOutcome::ConnectionError, curl_easy_strerror(pCode));
    } else if (status >= 400) {
        Fail(HttpOutcome::ProtocolError, "HTTP status " + std::to_string(status));
    } else {
        mResponse.Outcome = HttpOutcome::Success;
    }
    mForm.reset();
    mHandle.reset();
}

/// The thread on which all transfers run.
class Network {
public:
    static Network& Get() {
        static Network sNetwork;
        return sNetwork;
    }

    void Add(std::shared_ptr<Transfer> pTransfer) {
        {
            std::lock_guard lock(mMutex);
            mNew.push_back(std::move(pTransfer));
        }
        Wake();
    }
    // curl allows this call from another thread while the loop runs. If the loop is not polling
    // just then, its next poll returns at once, so no wake-up is lost.
    void Wake() { curl_multi_wakeup(mMulti); }

private:
    Network() {
        curl_global_init(CURL_GLOBAL_ALL);
        mMulti = curl_multi_init();
        mThread = std::jthread([this](const std::stop_token& pStop) { Run(pStop); });
    }
    ~Network() {
        // Without the wake-up the join could wait out a whole poll. After the join no other thread
        // uses mRunning or the multi handle.
        mThread.request_stop();
        Wake();
        mThread.join();
        for (const auto& transfer : mRunning) {
            End(*transfer, CURLE_ABORTED_BY_CALLBACK);  // whoever waits for it may end later than this
        }
        for (const auto& transfer : mNew) {
            // These never began, so there is no handle to remove, and the response keeps its
            // initial ConnectionError.
            Finish(*transfer);
        }
        curl_multi_cleanup(mMulti);
    }

    // A turn begins what is new, lets curl work without blocking, collects what has ended and
    // sleeps until a socket is ready, Wake is called or 1000 ms are over.
    void Run(const std::stop_token& pStop) {
        while (!pStop.stop_requested()) {
            BeginNew();
            int running = 0;
            curl_multi_perform(mMulti, &running);
            EndDone();
            EndCancelled();
            curl_multi_poll(mMulti, nullptr, 0, 1000, nullptr);
        }
    }

    void BeginNew() {
        std::vector<std::shared_ptr<Transfer>> added;
        {
            std::lock_guard lock(mMutex);
            // Swapped out under the lock and begun outside it, as Begin opens files and would hold
            // up Add.
            added.swap(mNew);
        }
        for (auto& transfer : added) {
            if (transfer->Begin()) {
                curl_multi_add_handle(mMulti, transfer->mHandle.get());
                mRunning.push_back(std::move(transfer));
            } else {
                Finish(*transfer);
            }
        }
    }

    void EndDone() {
        int left = 0;
        while (CURLMsg* message = curl_multi_info_read(mMulti, &left)) {
            Transfer* transfer = nullptr;
            curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &transfer);
            // Copied before End, because removing the handle invalidates the message.
            CURLcode code = message->data.result;
            std::erase_if(mRunning,
                          [&](const auto& pRunning) { return pRunning.get() == transfer && End(*pRunning, code); });
        }
    }

    void EndCancelled() {
        std::erase_if(mRunning, [this](const auto& pRunning) {
            return pRunning->mCancelled && End(*pRunning, CURLE_ABORTED_BY_CALLBACK);
        });
    }

    // Returns true so that the callers' erase_if conditions can end a transfer and drop it from
    // mRunning in one step.
    bool End(Transfer& pTransfer, CURLcode pCode) {
        curl_multi_remove_handle(mMulti, pTransfer.mHandle.get());
        pTransfer.End(pCode);
        Finish(pTransfer);
        return true;
    }

    static void Finish(Transfer& pTransfer) {
        // Has to follow the last write to mResponse, as the waiting side may move it away at once.
        // A thread asleep in wait() needs the notification, too.
        pTransfer.mDone = true;
        pTransfer.mDone.notify_all();
    }

    CURLM* mMulti = nullptr;
    std::mutex mMutex;
    std::vector<std::shared_ptr<Transfer>> mNew;
    std::vector<std::shared_ptr<Transfer>> mRunning;
    std::jthread mThread;
};

/// Ends the transfer when the task that waits for it is stopped.
struct Abandoning {
    std::shared_ptr<Transfer> mTransfer;
    // Also runs when the coroutine is destroyed while it waits. After a normal end mDone is set
    // and nothing happens.
    ~Abandoning() { Cancel(); }
    void Cancel() const {
        if (!mTransfer->mDone) {
            mTransfer->mCancelled = true;
            Network::Get().Wake();
        }
    }
};

}  // namespace

Task<HttpResponse> Http::Send(HttpRequest pRequest, std::stop_token pCancel) {
    if (Device::Get().Network == Reachability::None) {
        co_return HttpResponse{.Error = "no network"};
    }
    auto transfer = std::make_shared<Transfer>();
    transfer->mRequest = std::move(pRequest);
    Abandoning abandoning{transfer};
    Network::Get().Add(transfer);

    // An answer takes one frame on fixed frames, however long that is, so that runs stay the same.
    auto finish = [transfer] { transfer->mDone.wait(false); };
    auto done = [transfer, finish] {
        if (Clock::IsFixed()) {
            finish();
        }
        return transfer->mDone.load();
    };
    if (!co_await Wait(done, pCancel, finish)) {
        abandoning.Cancel();
        // The network's thread may still be writing to mResponse after the cancel, so it is waited
        // for before the response is moved out.
        finish();
    }
    co_return std::move(transfer->mResponse);
}

// Gives the first of several equal names. Names are stored in lower case and compared exactly, so
// pName must be in lower case.
std::string HttpResponse::Header(std::string_view pName) const {
    auto found =
        std::find_if(Headers.begin(), Headers.end(), [pName](const auto& pHeader) { return pHeader.first == pName; });
    return found == Headers.end() ? "" : found->second;
}

std::string Http::HostOf(const std::string& pUrl) {
    return FindHost(nullptr, pUrl);
}

std::string Http::Escape(std::string_view pText) {
    if (pText.empty()) {
        return "";  // 0 would be any length for curl
    }
    const std::unique_ptr<char, void (*)(void*)> escaped(
        curl_easy_escape(nullptr, pText.data(), static_cast<int>(pText.size())), &curl_free);
    return escaped.get();
}

// The pairs ("q", "a b") and ("n", "2") give "q=a%20b&n=2"; an empty value still leaves its "=".
std::string Http::Query(const std::vector<std::pair<std::string, std::string>>& pFields) {
    std::string query;
    for (const auto& [name, value] : pFields) {
        query.append(query.empty() ? "" : "&").append(Escape(name)).append("=").append(Escape(value));
    }
    return query;
}

}  // namespace Engine
