#pragma once

#include "engine/core/Data.h"
#include "framework/logging/HLog.h"
#include "framework/util/TypeName.h"

/// Files that tools keep an object in: all that its Describe() names. What fails is in the log.
namespace ZelFramework::Utility::RuntimeUtil {

// Reading and writing throw for files that cannot be written, are missing or hold something else.
void WriteXml(const std::string& pPath, const Engine::DataFile& pData);
Engine::DataFile ReadXml(const std::string& pPath);
void WriteBinary(const std::string& pPath, const Engine::DataFile& pData);
Engine::DataFile ReadBinary(const std::string& pPath);

template <class T, class Work>
auto WithObjectFile(std::string_view pOperation, Work pWork) -> decltype(pWork()) {
    try {
        return pWork();
    } catch (const std::exception& error) {
        HLog::Error("{0} error，Type is {1}；Error：{2}", pOperation, TypeName<T>(), error.what());
        return {};
    }
}

template <Engine::Described T>
bool ObjToXml(const std::string& pPath, const T& pObject) {
    return WithObjectFile<T>("ObjToXml", [&] { return WriteXml(pPath, Engine::DataFile::Of(pObject)), true; });
}
template <Engine::Described T>
std::optional<T> XmlToObjInEditor(const std::string& pPath) {
    return WithObjectFile<T>("XmlToObjInEditor", [&] { return std::optional(ReadXml(pPath).Root().template As<T>()); });
}

template <Engine::Described T>
bool ObjToBinary(const std::string& pPath, const T& pObject) {
    return WithObjectFile<T>("ObjToBinary", [&] { return WriteBinary(pPath, Engine::DataFile::Of(pObject)), true; });
}
template <Engine::Described T>
std::optional<T> BinaryToObjInEditor(const std::string& pPath) {
    return WithObjectFile<T>("BinaryToObjInEditor",
                             [&] { return std::optional(ReadBinary(pPath).Root().template As<T>()); });
}

}  // namespace ZelFramework::Utility::RuntimeUtil
