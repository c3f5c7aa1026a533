#pragma once

#include "engine/core/Data.h"
#include "engine/core/Log.h"
#include "engine/net/Http.h"

#include <optional>

namespace ZelFW {

/// Settings from a server, in the form of a settings file. None, with the reason in the log, when they cannot be had or
/// do not fit.
template <class T>
Engine::Task<std::optional<T>> DownloadRemoteFileAsync(std::string pUrl) {
    Engine::HttpRequest request;
    request.Url = pUrl;
    const Engine::HttpResponse response = co_await Engine::Http::Send(std::move(request));
    if (!response.Succeeded()) {
        Engine::Log::Error("远端文件下载失败, url : " + pUrl + ", error! request error : " + response.Error);
        co_return std::nullopt;
    }
    try {
        co_return Engine::DataFile(response.Body, pUrl).Root().template As<T>();
    } catch (const Engine::DataError& error) {
        Engine::Log::Error("远端文件数据反序列化失败, url : " + pUrl + ", exception : " + error.what());
    }
    co_return std::nullopt;
}

}  // namespace ZelFW
