/*
 * Keeps the data of an object in XML or in CBOR, with JSON as the form in between. Writing parses
 * the text of the DataFile into a Json tree, which AppendXml or the library turns into bytes;
 * reading builds the tree again and dumps it as the text of a new DataFile. AppendXml and
 * XmlReader must change together, since the tags, the name attribute and the escapes are agreed
 * between them alone. The ordered Json keeps members in the order in which they were written.
 * Failures leave as exceptions.
 */
#include "framework/util/ObjectFiles.h"

#include "engine/core/Files.h"
#include "framework/util/RuntimeUtil.h"

#include <nlohmann/json.hpp>

#include <array>
#include <cerrno>
#include <cstring>
#include <stdexcept>

using Json = nlohmann::ordered_json;

namespace ZelFramework::Utility::RuntimeUtil {
namespace {

// Serves both ways: Escaped looks up the letter, Plain the text.
constexpr std::array<std::pair<char, std::string_view>, 4> Escapes = {
    {{'&', "&amp;"}, {'<', "&lt;"}, {'>', "&gt;"}, {'"', "&quot;"}}};

std::string Escaped(std::string_view pText) {
    std::string escaped;
    for (const char letter : pText) {
        const auto found = std::ranges::find(Escapes, letter, &std::pair<char, std::string_view>::first);
        escaped += found == Escapes.end() ? std::string_view(&letter, 1) : found->second;
    }
    return escaped;
}

/// An element is called after what it holds, and carries the name that it has in its object.
void AppendXml(std::string& pXml, const Json& pValue, std::string_view pName, size_t pDepth) {
    // The library's word for the type, such as "object", "array", "string", "number", "boolean" or
    // "null". ReadElement decides by it how to read the content.
    const std::string tag = pValue.type_name();
    pXml.append(2 * pDepth, ' ').append("<" + tag);
    if (!pName.empty()) {
        pXml.append(" name=\"" + Escaped(pName) + "\"");
    }
    pXml += '>';
    if (pValue.is_structured()) {
        pXml += '\n';
        for (const auto& [name, member] : pValue.items()) {
            // For an array items() gives the indexes as names; they are left out, as the order
            // says the same.
            AppendXml(pXml, member, pValue.is_object() ? name : "", pDepth + 1);
        }
        pXml.append(2 * pDepth, ' ');
    } else {
        // A string goes in without the quotes of JSON, anything else as JSON writes it.
        pXml += Escaped(pValue.is_string() ? pValue.get<std::string>() : pValue.dump());
    }
    pXml.append("</" + tag + ">\n");
}

/// Reads what AppendXml writes, nothing else of XML.
class XmlReader {
public:
    explicit XmlReader(std::string_view pXml) : mRest(pXml) {}

    Json ReadFile() {
        // The byte order mark may be missing, so the result is ignored, unlike that of the next
        // line.
        Take("\xEF\xBB\xBF");
        Require(Take("<?xml"));
        TakeUntil("?>");
        std::string name;
        Json value = ReadElement(name);
        SkipSpace();
        Require(mRest.empty());
        return value;
    }

private:
    static void Require(bool pGood) {
        if (!pGood) {
            throw std::runtime_error("the file is no object in XML");
        }
    }
    // Moves on only when the text stands right here; otherwise nothing is consumed and the caller
    // may try something else.
    bool Take(std::string_view pText) {
        const bool isHere = mRest.starts_with(pText);
        mRest.remove_prefix(isHere ? pText.size() : 0);
        return isHere;
    }
    std::string_view TakeUntil(std::string_view pEnd) {
        const size_t end = mRest.find(pEnd);
        Require(end != mRest.npos);
        const std::string_view text = mRest.substr(0, end);
        mRest.remove_prefix(end + pEnd.size());
        return text;
    }
    void SkipSpace() { mRest.remove_prefix(std::min(mRest.find_first_not_of(" \r\n"), mRest.size())); }

    static std::string Plain(std::string_view pText) {
        std::string plain;
        while (!pText.empty()) {
            const auto escape =
                std::ranges::find_if(Escapes, [&](const auto& pEscape) { return pText.starts_with(pEscape.second); });
            // Each escape is replaced once and passed over: "&amp;lt;" becomes "&lt;" and not "<".
            plain += escape == Escapes.end() ? pText[0] : escape->first;
            pText.remove_prefix(escape == Escapes.end() ? 1 : escape->second.size());
        }
        return plain;
    }

    Json ReadElement(std::string& pName) {
        SkipSpace();
        // Bounds the recursion: the 100th level of nesting throws. The count goes down again at
        // the end of each element.
        Require(Take("<") && ++mDepth < 100);
        // The first ">" ends the tag, because one inside a name was written as "&gt;".
        std::string_view tag = TakeUntil(">");
        if (const size_t name = tag.find(" name=\""); name != tag.npos) {
            Require(tag.ends_with('"'));
            // 7 is the length of the attribute up to its opening quote, 8 includes the closing
            // one. In number name="Hp" the attribute is found at 6 and the size is 16, so 2
            // letters are taken from 13 on.
            pName = Plain(tag.substr(name + 7, tag.size() - name - 8));
            tag = tag.substr(0, name);
        }
        const std::string end = "</" + std::string(tag) + ">";
        Json value;
        if (tag == "object" || tag == "array") {
            value = tag == "array" ? Json::array() : Json::object();
            // Space is skipped before each member and before the end tag, which undoes the line
            // breaks and indents of AppendXml.
            for (SkipSpace(); !Take(end); SkipSpace()) {
                std::string name;
                Json member = ReadElement(name);
                tag == "array" ? value.push_back(std::move(member)) : void(value[name] = std::move(member));
            }
        } else {
            // Taken without skipping space, so blanks at either end of a string survive. The end
            // tag cannot occur within the text, where "<" is escaped.
            const std::string text = Plain(TakeUntil(end));
            value = tag == "string" ? Json(text) : Json::parse(text);
        }
        --mDepth;
        return value;
    }

    std::string_view mRest;
    int mDepth = 0;
};

std::string Bytes(const std::string& pPath) {
    std::optional<std::string> bytes = Engine::ReadFile(pPath);
    // The reason comes from errno, so nothing that may change it belongs between the failed read
    // and this line.
    return bytes ? *std::move(bytes) : throw std::runtime_error(std::strerror(errno));
}

}  // namespace

void WriteXml(const std::string& pPath, const Engine::DataFile& pData) {
    std::string xml = "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n";
    AppendXml(xml, Json::parse(pData.Text()), "", 0);
    WriteStringToFile(xml, pPath);
}

Engine::DataFile ReadXml(const std::string& pPath) {
    // The reader only views the bytes. They are a temporary that lasts until this statement ends,
    // and dump() has made a text of its own by then.
    return {XmlReader(Bytes(pPath)).ReadFile().dump(), pPath};
}

void WriteBinary(const std::string& pPath, const Engine::DataFile& pData) {
    std::string bytes;
    Json::to_cbor(Json::parse(pData.Text()), bytes);
    if (!Engine::WriteFile(pPath, bytes)) {
        throw std::runtime_error(std::strerror(errno));
    }
}

Engine::DataFile ReadBinary(const std::string& pPath) {
    return {Json::from_cbor(Bytes(pPath)).dump(), pPath};
}

}  // namespace ZelFramework::Utility::RuntimeUtil
