#pragma once

#include "tools/peers/HttpServer.h"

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
    /// What else came: "Errors", "Performance", "Files", "Logins", "Orders", "Plays".
    std::vector<std::string> Kept(const std::string& pWhat) { return Read(mKept)[pWhat]; }

    /// What answers first, for servers that are late or talk rubbish; without an answer of it the usual one counts.
    using Other = std::function<std::optional<std::string>(const std::string& pPath)>;
    void AnswerFirst(const Other& pOther) { Write(mOther, pOther); }

    /// Requests that begin so are worked on, but what is answered to them gets lost; empty for none.
    void LoseAnswers(const std::string& pPath) { Write(mLost, pPath); }

    /// Nobody is signed in to the game any more. Who comes with an old session is refused with this status from now on.
    void EndSessions(const std::string& pStatus) {
        Write(mTokens, {});
        Write(mRefusal, pStatus);
        Write(mEnded, Read(mEnded) + 1);
    }

    // How the tracking server behaves.
    /// "503 Service Unavailable"; an empty one breaks the connection.
    void Answer(const std::string& pStatus) { Write(mStatus, pStatus); }
    /// The server takes what it is sent, but its answer to every pEvery-th request is lost.
    void BreakAnswers(int pEvery) { Write(mBreakEvery, pEvery); }
    /// What it refuses as too large.
    void RefuseAbove(size_t pBytes) { Write(mMostBytes, pBytes); }
    /// Events with this text are wrong to it.
    void RefuseWith(const std::string& pText) { Write(mWrongText, pText); }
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
        const size_t begin = pRequest.Line.find(' ') + 1;
        const std::string path = pRequest.Line.substr(begin, pRequest.Line.find(' ', begin) - begin);
        const Other other = Read(mOther);
        if (const auto answer = other ? other(path) : std::nullopt) {
            return *answer;
        }
        const std::lock_guard lock(mMutex);
        using Answer = std::string (Peers::*)(const std::string& pPath, const HttpServer::Request& pRequest);
        static constexpr std::pair<std::string_view, Answer> Answers[] = {
            {"/track/healthy", &Peers::Healthy}, {"/track/report", &Peers::Track},
            {"/report", &Peers::TakeError},      {"/collect", &Peers::TakePerformance},
            {"/upload", &Peers::TakeFile},       {"/game/login", &Peers::Login},
            {"/game/recharge/", &Peers::Verify}, {"/version/levelPlayData/save", &Peers::TakePlay},
            {"/version/", &Peers::Version},      {"/push/api/app/", &Peers::Push},
            {"/social/", &Peers::Befriend},      {"/", &Peers::Page}};
        for (const auto& [beginning, answer] : Answers) {
            if (path.starts_with(beginning)) {
                const std::string text = (this->*answer)(path, pRequest);
                return !mLost.empty() && path.starts_with(mLost) ? "" : text;
            }
        }
        return HttpServer::Answer("", "404 Not Found");
    }

    static std::string Between(const std::string& pText, std::string_view pBegin, std::string_view pEnd) {
        const size_t begin = pText.find(pBegin);
        const size_t from = begin + pBegin.size();
        return begin == std::string::npos ? "" : pText.substr(from, pText.find(pEnd, from) - from);
    }
    /// A form's field without its percent escapes.
    static std::string Unescape(std::string_view pText) {
        std::string text;
        for (size_t i = 0; i < pText.size(); ++i) {
            const bool isEscape = pText[i] == '%' && i + 2 < pText.size();
            text +=
                isEscape ? static_cast<char>(std::stoi(std::string(pText.substr(i + 1, 2)), nullptr, 16)) : pText[i];
            i += isEscape ? 2 : 0;
        }
        return text;
    }
    static std::string Json(int pCode, const nlohmann::ordered_json& pData = nlohmann::ordered_json::object()) {
        return HttpServer::Answer(nlohmann::ordered_json({{"code", pCode}, {"data", pData}}).dump());
    }

    // ---- The game's own server

    /// A session that it does not know.
    std::string Refuse() const { return mRefusal == "200 OK" ? Json(4) : HttpServer::Answer("", mRefusal); }

    /// Players are known by their phones, by what another account has proved, or by the session that they had.
    std::string Login(const std::string&, const HttpServer::Request& pRequest) {
        const auto body = nlohmann::json::parse(pRequest.Body, nullptr, false);
        if (body.is_object() && body.contains("session")) {
            const auto session = mTokens.find(body.value("session", ""));
            return session == mTokens.end()
                       ? Refuse()
                       : Json(0, {{"uid", std::to_string(session->second)}, {"token", session->first}});
        }
        const std::string who = body.is_object() && !body.empty() ? body.dump() : "";
        if (who.empty()) {
            return Json(1);
        }
        const auto [player, isNew] = mPlayers.try_emplace(who, 100'001 + static_cast<int>(mPlayers.size()));
        const std::string token = "session-of-" + std::to_string(player->second) + std::string(mEnded, '+');
        mTokens[token] = player->second;
        mKept["Logins"].push_back(std::to_string(player->second) + (isNew ? ", for the first time" : ""));
        return Json(0, {{"uid", std::to_string(player->second)}, {"token", token}});
    }

    /// An order counts for the player who has brought it first, and only for what its receipt names.
    std::string Verify(const std::string&, const HttpServer::Request& pRequest) {
        const auto body = nlohmann::json::parse(pRequest.Body, nullptr, false);
        const auto player = mTokens.find(Between(pRequest.Headers, "\r\ntoken: ", "\r\n"));
        if (player == mTokens.end()) {
            return Refuse();
        }
        if (!body.is_object()) {
            return Json(1);
        }
        const auto receipt = nlohmann::json::parse(body.value("receipt", ""), nullptr, false);
        const std::string order = receipt.is_object() ? receipt.value("orderId", "") : "";
        if (order.empty() || receipt.value("productId", "") != body.value("productId", "")) {
            return Json(2);
        }
        const int owner = mOrders.try_emplace(order, player->second).first->second;
        mKept["Orders"].push_back(order + " of " + std::to_string(player->second) +
                                  (owner == player->second ? "" : ": belongs to somebody else"));
        return Json(owner == player->second ? 0 : 3);
    }

    /// How a level went, for those who are signed in.
    std::string TakePlay(const std::string&, const HttpServer::Request& pRequest) {
        if (!mTokens.contains(Between(pRequest.Headers, "\r\ntoken: ", "\r\n"))) {
            return Json(1);
        }
        mKept["Plays"].push_back(pRequest.Body);
        return Json(0);
    }

    /// Nothing new.
    std::string Version(const std::string&, const HttpServer::Request&) { return Json(0); }

    // ---- Messages to phones, and friends

    /// Takes tokens and clicks, and keeps tags.
    std::string Push(const std::string& pPath, const HttpServer::Request& pRequest) {
        const std::string operation = pPath.substr(pPath.find('/', std::string_view("/push/api/app/").size()));
        mKept["Push"].push_back(operation + " " + pRequest.Body);
        const auto body = nlohmann::ordered_json::parse(pRequest.Body, nullptr, false);
        if (operation == "/tags/user/get") {
            return Json(0, mTags);
        }
        if (operation == "/tags/user/remove") {
            for (const auto& tag : body["tags"]) {
                mTags.erase(tag.get<std::string>());
            }
        } else if (operation.starts_with("/tags/user/")) {
            mTags.update(body["tags"]);
        }
        return Json(0);
    }

    /// A small face.
    static std::string_view Picture() {
        using namespace std::string_view_literals;
        return "\211PNG\015\012\032\012\000\000\000\015IHDR\000\000\000 \000\000\000 \002\003\000\000\000\016\024\222g"
               "\000\000\000\011PLTEo\267\350\377\322J_7\034\354{:!\000\000\000rIDATx\332}\220\261\015\300 \014\004\241"
               "\310\010\354\303\010)x\027\214\300>\214@\001S\306\344\211\023)Q\334p\362[\3577\316=\012\340\033\200\264"
               "\032lm\023v*\324\200\245]\340\011QgK\225\256\323o\010\204\364\011\240\365\037\344\012HKn\223\011U\235"
               "\245\001y\002:Pt\205\247a\324`y\214\306\204c\234Q-\274\235c\007\336'\333'\260\016\031aB\365."
               "\205\274\266"
               "\000\000\000\000IEND\256B`\202"sv;
    }

    /// Everybody has the same three friends, who all look the same.
    std::string Befriend(const std::string& pPath, const HttpServer::Request&) {
        using nlohmann::ordered_json;
        const auto person = [](const std::string& pId, const char* pName) {
            return ordered_json{{"id", pId}, {"name", pName}, {"token_for_business", "business-" + pId}};
        };
        if (pPath.starts_with("/social/oauth/access_token")) {
            return HttpServer::Answer(R"({"access_token": "the-game"})");
        }
        if (pPath.find("/me/friends") != std::string::npos) {
            const ordered_json friends = {{"data", {person("11", "Ada"), person("12", "Ben"), person("13", "Cleo")}}};
            return HttpServer::Answer(friends.dump());
        }
        if (pPath.starts_with("/social/picture/")) {
            return HttpServer::Answer(std::string(Picture()), "200 OK", "Content-Type: image/png\r\n");
        }
        if (pPath.find("/picture?") != std::string::npos) {
            return HttpServer::Answer(ordered_json{{"data", {{"url", mServer.Url("social/picture/")}}}}.dump());
        }
        if (pPath.find("/12?") != std::string::npos) {
            return HttpServer::Answer("", "500 Internal Server Error");
        }
        const size_t id = std::string_view("/social/v18.0/").size();
        return HttpServer::Answer(person(pPath.substr(id, pPath.find('?') - id), "Player").dump());
    }

    // ---- How the game runs

    std::string TakeError(const std::string&, const HttpServer::Request& pRequest) {
        mKept["Errors"].push_back(Unescape(Between("&" + pRequest.Body, "&msg=", "&")));
        return HttpServer::Answer("");
    }
    std::string TakePerformance(const std::string&, const HttpServer::Request& pRequest) {
        mKept["Performance"].push_back(Unescape(pRequest.Body));
        return HttpServer::Answer("");
    }
    /// The names of what players send: a form with the folder, and the file's name before its bytes.
    std::string TakeFile(const std::string&, const HttpServer::Request& pRequest) {
        mKept["Files"].push_back(Between(pRequest.Body, "name=\"path\"\r\n\r\n", "\r\n") + "/" +
                                 Between(pRequest.Body, "filename=\"", "\""));
        return HttpServer::Answer("taken");
    }

    // ---- The tracker's

    std::string Healthy(const std::string&, const HttpServer::Request&) {
        return HttpServer::Answer("", "200 OK", mAheadSeconds ? Date() : "");
    }

    std::string Track(const std::string& pPath, const HttpServer::Request& pRequest) {
        const std::string& pBody = pRequest.Body;
        ++mRequests;
        if (mStatus != "200 OK") {
            return mStatus.empty() ? "" : HttpServer::Answer("", mStatus);
        }
        if (pBody.size() > mMostBytes) {
            return HttpServer::Answer("", "413 Payload Too Large");
        }
        if (!mWrongText.empty() && pBody.find(mWrongText) != std::string::npos) {
            return HttpServer::Answer("", "400 Bad Request");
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
                mInOrder.push_back(uuid);
            }
        }
        return mBreakEvery > 0 && mRequests % mBreakEvery == 0 ? "" : HttpServer::Answer("");
    }

    std::string Page(const std::string&, const HttpServer::Request&) {
        const auto escape = [](std::string_view pText) {
            std::string safe;
            for (const char letter : pText) {
                safe += letter == '<' ? "&lt;" : letter == '&' ? "&amp;" : std::string(1, letter);
            }
            return safe;
        };
        std::string page = "<meta http-equiv=refresh content=2><title>What the game said</title><h1>Events</h1><table>";
        constexpr size_t Most = 200;  // the latest first
        for (size_t i = mInOrder.size(); i > 0 && i + Most > mInOrder.size(); --i) {
            page +=
                "<tr><td>" + std::to_string(i) + "<td><code>" + escape(mEvents.at(mInOrder[i - 1]).Text) + "</code>";
        }
        page += "</table><h1>Players</h1><table>";
        for (const auto& [uid, properties] : mUserProperties) {
            page += "<tr><td>" + escape(uid) + "<td><code>" + escape(properties) + "</code>";
        }
        page += "</table>";
        for (const auto& [title, lines] : mKept) {
            page += "<h1>" + title + "</h1>";
            for (size_t i = lines.size(); i > 0 && i + Most > lines.size(); --i) {
                page += "<p><code>" + escape(lines[i - 1]) + "</code>";
            }
        }
        return HttpServer::Answer(page, "200 OK", "Content-Type: text/html; charset=utf-8\r\n");
    }

    std::mutex mMutex;
    Other mOther;
    std::string mLost;
    std::map<std::string, Event> mEvents;
    std::vector<std::string> mInOrder;  // their uuids
    std::map<std::string, std::string> mUserProperties;
    std::map<std::string, std::vector<std::string>> mKept;  // what else came, by what it is
    std::map<std::string, int> mPlayers;                    // by what they are known by
    std::map<std::string, int> mTokens;
    std::string mRefusal = "200 OK";
    size_t mEnded = 0;  // how often; later sessions have other names
    std::map<std::string, int> mOrders;
    nlohmann::ordered_json mTags = nlohmann::ordered_json::object();
    int mRequests = 0;
    std::string mStatus = "200 OK";
    int mBreakEvery = 0;
    size_t mMostBytes = 1 << 20;
    std::string mWrongText;
    std::optional<int64_t> mAheadSeconds = 0;
    HttpServer mServer{[this](const HttpServer::Request& pRequest) { return Handle(pRequest); }};
};

}  // namespace Engine
