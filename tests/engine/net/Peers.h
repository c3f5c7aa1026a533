#pragma once

#include "tests/engine/net/HttpServer.h"

#include <nlohmann/json.hpp>

#include <array>
#include <ctime>
#include <map>
#include <mutex>
#include <optional>
#include <vector>

namespace Engine {

/// Plays the servers that the game talks to, on this machine, and remembers what they were told. Its page "/" shows it.
class Peers {
public:
    std::string Url() const { return mServer.Url(); }
    /// Where the tracker reports.
    std::string ReportUrl() const { return mServer.Url("track/report"); }

    struct Event {
        std::string Text;  ///< as it came
        int Count = 0;     ///< how often it came
    };
    /// By their uuid, those that were taken.
    std::map<std::string, Event> Events() { return Read(mEvents); }
    /// The latest ones of each player.
    std::map<std::string, std::string> UserProperties() { return Read(mUserProperties); }
    int Requests() { return Read(mRequests); }

    // How the tracking server behaves.
    /// "503 Service Unavailable"; an empty one breaks the connection.
    void Answer(const std::string& pStatus) { Write(mStatus, pStatus); }
    /// It takes what it is sent, but its answer to every so many requests is lost.
    void BreakAnswers(int pEvery) { Write(mBreakEvery, pEvery); }
    /// What it refuses as too large.
    void RefuseAbove(size_t pBytes) { Write(mMostBytes, pBytes); }
    /// How far its clock is ahead, or that it has none.
    void SetClock(std::optional<int64_t> pAheadSeconds) { Write(mAheadSeconds, pAheadSeconds); }

private:
    template <class T>
    T Read(const T& pField) {
        const std::lock_guard lock(mMutex);
        return pField;
    }
    template <class T>
    void Write(T& pField, const T& pValue) {
        const std::lock_guard lock(mMutex);
        pField = pValue;
    }

    std::string Date() const {
        const std::time_t now = std::time(nullptr) + mAheadSeconds.value_or(0);
        std::tm utc = {};
        gmtime_r(&now, &utc);
        std::array<char, 64> text;
        return {text.data(), std::strftime(text.data(), text.size(), "Date: %a, %d %b %Y %H:%M:%S GMT\r\n", &utc)};
    }

    std::string Handle(const HttpServer::Request& pRequest) {
        const std::lock_guard lock(mMutex);
        const size_t begin = pRequest.Line.find(' ') + 1;
        const std::string path = pRequest.Line.substr(begin, pRequest.Line.find(' ', begin) - begin);
        if (path == "/") {
            return HttpServer::Answer(Page(), "200 OK", "Content-Type: text/html; charset=utf-8\r\n");
        }
        if (path == "/track/healthy") {
            return HttpServer::Answer("", "200 OK", mAheadSeconds ? Date() : "");
        }
        if (path == "/upload") {
            return Keep(pRequest.Body);
        }
        return path.starts_with("/track/report") ? Track(path, pRequest.Body) : HttpServer::Answer("", "404 Not Found");
    }

    /// The names of what players send: a form with the folder, and the file's name before its bytes.
    std::string Keep(const std::string& pForm) {
        const auto after = [&](std::string_view pMark, std::string_view pEnd) {
            const size_t begin = pForm.find(pMark);
            return begin == std::string::npos
                       ? ""
                       : pForm.substr(begin + pMark.size(), pForm.find(pEnd, begin + pMark.size()) - begin - pMark.size());
        };
        mFiles.push_back(after("name=\"path\"\r\n\r\n", "\r\n") + "/" + after("filename=\"", "\""));
        return HttpServer::Answer("taken");
    }

    std::string Track(const std::string& pPath, const std::string& pBody) {
        ++mRequests;
        if (mStatus != "200 OK") {
            return mStatus.empty() ? "" : HttpServer::Answer("", mStatus);
        }
        if (pBody.size() > mMostBytes) {
            return HttpServer::Answer("", "413 Payload Too Large");
        }
        const auto body = nlohmann::ordered_json::parse(pBody, nullptr, false);
        if (const size_t uid = pPath.find("uid="); uid != std::string::npos) {
            mUserProperties[pPath.substr(uid + 4)] = pBody;
        } else if (!body.is_array()) {
            return HttpServer::Answer("", "400 Bad Request");
        }
        for (const auto& event : body.is_array() ? body : nlohmann::ordered_json::array()) {
            const std::string uuid = event.value("uuid", "");
            Event& known = mEvents[uuid];
            if (known.Count++ == 0) {
                known.Text = event.dump();
                mOrder.push_back(uuid);
            }
        }
        return mBreakEvery > 0 && mRequests % mBreakEvery == 0 ? "" : HttpServer::Answer("");
    }

    std::string Page() const {
        const auto escape = [](std::string_view pText) {
            std::string safe;
            for (const char letter : pText) {
                safe += letter == '<' ? "&lt;" : letter == '&' ? "&amp;" : std::string(1, letter);
            }
            return safe;
        };
        std::string page = "<meta http-equiv=refresh content=2><title>What the game said</title><h1>Events</h1><table>";
        constexpr size_t Most = 200;  // the latest first
        for (size_t i = mOrder.size(); i > 0 && i + Most > mOrder.size(); --i) {
            page += "<tr><td>" + std::to_string(i) + "<td><code>" + escape(mEvents.at(mOrder[i - 1]).Text) + "</code>";
        }
        page += "</table><h1>Players</h1><table>";
        for (const auto& [uid, properties] : mUserProperties) {
            page += "<tr><td>" + escape(uid) + "<td><code>" + escape(properties) + "</code>";
        }
        page += "</table><h1>Files</h1>";
        for (const std::string& file : mFiles) {
            page += "<p><code>" + escape(file) + "</code>";
        }
        return page;
    }

    std::mutex mMutex;
    std::map<std::string, Event> mEvents;
    std::vector<std::string> mOrder;  // of their uuids
    std::map<std::string, std::string> mUserProperties;
    std::vector<std::string> mFiles;
    int mRequests = 0;
    std::string mStatus = "200 OK";
    int mBreakEvery = 0;
    size_t mMostBytes = 1 << 20;
    std::optional<int64_t> mAheadSeconds = 0;
    HttpServer mServer{[this](const HttpServer::Request& pRequest) { return Handle(pRequest); }};
};

}  // namespace Engine
