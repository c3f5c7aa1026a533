/*
 * Reads and writes JSON values for the templates of the header. A DataFile owns the parsed tree,
 * and nodes point into it and carry their path, so that a failure at any depth can name its place.
 * The ReadValue() overloads check the kind of a node before they take its value, while SetValue(),
 * SetEmpty() and the Add functions build a tree for writing. When an object is read, Fields notes
 * the names asked for in Take(), and RefuseUnknown() then rejects the others.
 */
#include "engine/core/Data.h"

#include "engine/core/Curve.h"

#include <nlohmann/json.hpp>

#include <algorithm>
#include <charconv>

namespace Engine {
using OrderedJson = nlohmann::ordered_json;

bool DataNode::IsText() const {
    return mValue->is_string();
}
bool DataNode::IsNumber() const {
    return mValue->is_number();
}
bool DataNode::IsList() const {
    return mValue->is_array();
}
bool DataNode::IsObject() const {
    return mValue->is_object();
}
// A plain value such as a number counts as 1 and null as 0, so the size alone does not prove a
// list; operator[] checks the kind as well.
size_t DataNode::Size() const {
    return mValue->size();
}

DataNode DataNode::operator[](size_t pIndex) const {
    if (!IsList() || pIndex >= Size()) {
        Fail("must be a list of at least " + std::to_string(pIndex + 1));
    }
    return {(*mValue)[pIndex], mWhere + "[" + std::to_string(pIndex) + "]"};
}

// A missing member gives nullopt, but a node that is no object throws. A member that is null in
// the file counts as found.
std::optional<DataNode> DataNode::Find(std::string_view pName) const {
    RequireObject();
    auto found = mValue->find(pName);
    return found == mValue->end() ? std::nullopt : std::optional(Member(pName, *found));
}

std::vector<std::pair<std::string, DataNode>> DataNode::Members() const {
    RequireObject();
    std::vector<std::pair<std::string, DataNode>> members;
    for (const auto& [name, value] : mValue->items()) {
        members.emplace_back(name, Member(name, value));
    }
    return members;
}

// The root's path ends in a space, so its members follow without a dot: "a.json: speed", and one
// level deeper "a.json: speed.max".
DataNode DataNode::Member(std::string_view pName, const OrderedJson& pValue) const {
    return {pValue, mWhere + (mWhere.ends_with(' ') ? "" : ".") + std::string(pName)};
}

void DataNode::RequireObject() const {
    if (!IsObject()) {
        Fail("must be an object");
    }
}

void DataNode::Fail(std::string_view pWhy) const {
    throw DataError(mWhere + (mWhere.ends_with(' ') ? "" : " ") + std::string(pWhy));
}

DataFile::DataFile(std::string_view pText, std::string pName) : mName(std::move(pName)) {
    try {
        mValue = std::make_unique<OrderedJson>(OrderedJson::parse(pText, nullptr, true, true));
    } catch (const OrderedJson::parse_error& error) {
        // At an unexpected end the reported position can lie past the text, so it is cut to its
        // size. The line is 1 plus the line breaks before it.
        auto end = pText.begin() + static_cast<std::ptrdiff_t>(std::min(error.byte, pText.size()));
        throw DataError(mName + ": line " + std::to_string(1 + std::count(pText.begin(), end, '\n')) + " is no JSON");
    } catch (const OrderedJson::out_of_range&) {
        throw DataError(mName + ": has a number that is too large");
    }
}
// Starts as null with no name, for Of() to fill.
DataFile::DataFile() : mValue(std::make_unique<OrderedJson>()) {}
// Defined here because the header has just a forward declaration of the JSON type, and destroying
// the unique_ptr needs the whole one.
DataFile::DataFile(DataFile&&) noexcept = default;
DataFile::~DataFile() = default;

std::string DataFile::Text() const {
    return mValue->dump(4);
}

void ReadValue(const DataNode& pNode, bool& pValue) {
    if (!pNode.mValue->is_boolean()) {
        pNode.Fail("must be true or false");
    }
    pValue = pNode.mValue->get<bool>();
}

void ReadValue(const DataNode& pNode, int64_t& pValue) {
    if (!pNode.mValue->is_number_integer()) {
        pNode.Fail("must be a whole number");
    }
    // The parser keeps numbers without a minus sign as unsigned, so 9223372036854775808 would turn
    // negative in the conversion below.
    if (pNode.mValue->is_number_unsigned() && !std::in_range<int64_t>(pNode.mValue->get<uint64_t>())) {
        pNode.Fail("is out of range");
    }
    pValue = pNode.mValue->get<int64_t>();
}

void ReadValue(const DataNode& pNode, double& pValue) {
    if (!pNode.IsNumber()) {
        pNode.Fail("must be a number");
    }
    pValue = pNode.mValue->get<double>();
}

void ReadValue(const DataNode& pNode, std::string& pValue) {
    if (!pNode.IsText()) {
        pNode.Fail("must be a text");
    }
    pValue = pNode.mValue->get<std::string>();
}

void ReadValue(const DataNode& pNode, Curve& pValue) {
    pValue.Keys.clear();
    for (const std::vector<float>& key : pNode.As<std::vector<std::vector<float>>>()) {
        // Five numbers would be one weight without its partner.
        if (key.size() < 2 || key.size() == 5 || key.size() > 6) {
            pNode.Fail("must have keys [time, value], with 1 or 2 tangents, or 2 tangents and 2 weights");
        }
        // A single tangent serves both sides: [0, 1, 2] comes in and goes out with 2, [0, 1, 2, 3]
        // comes in with 2 and goes out with 3. The keys stay in the file's order, and Evaluate()
        // counts on ascending times.
        float in = key.size() > 2 ? key[2] : 0;
        float out = key.size() > 3 ? key[3] : in;
        bool weighted = key.size() == 6;
        pValue.Keys.push_back({key[0], key[1], in, out, weighted ? key[4] : 0, weighted ? key[5] : 0, weighted});
    }
}

void SetValue(OrderedJson& pTo, bool pValue) {
    pTo = pValue;
}
void SetValue(OrderedJson& pTo, int64_t pValue) {
    pTo = pValue;
}
void SetValue(OrderedJson& pTo, double pValue) {
    pTo = pValue;
}
// Prints the shortest digits that give the same float again and reads them back as a double, since
// the tree stores doubles and a plain conversion would bring the float's rounding error into the
// text.
void SetValue(OrderedJson& pTo, float pValue) {
    std::array<char, 32> digits;
    const char* end = std::to_chars(digits.data(), digits.data() + digits.size(), pValue).ptr;
    double value = pValue;
    std::from_chars(digits.data(), end, value);
    pTo = value;
}
void SetValue(OrderedJson& pTo, std::string_view pValue) {
    pTo = pValue;
}
// Sets the kind even if nothing is added later, so that an empty list is written as [] and not as
// null.
void SetEmpty(OrderedJson& pTo, bool pIsList) {
    pTo = pIsList ? OrderedJson::array() : OrderedJson::object();
}
OrderedJson& AddMember(OrderedJson& pTo, std::string_view pName) {
    return pTo[std::string(pName)];
}
// Turns a null into a list if need be. The reference holds until the next element is added, so
// fill it before that.
OrderedJson& AddElement(OrderedJson& pTo) {
    return pTo.emplace_back();
}

// The pointers choose the mode: a file means reading, a tree to write means writing, and neither
// means copying, or listing places once Of() has set mPlaces.
Fields::Fields(const DataNode* pFile, OrderedJson* pWritten) : mFile(pFile), mWritten(pWritten) {}

// Cuts the first name off the text that LIST_FIELDS makes of its arguments: "Price, Stock" gives
// "Price" and leaves " Stock", whose space goes in the next call.
std::string_view Fields::NextName(std::string_view& pNames) {
    const size_t end = std::min(pNames.find(','), pNames.size());
    std::string_view name = pNames.substr(0, end);
    name.remove_prefix(name.find_first_not_of(' '));
    pNames.remove_prefix(std::min(end + 1, pNames.size()));
    return name;
}

// Notes the name even if the file lacks it. The result points into mCurrent and holds until the
// next call; mTaken keeps views, so the names must outlive this object.
const DataNode* Fields::Take(std::string_view pName) {
    mTaken.push_back(pName);
    mCurrent = mFile->Find(pName);
    return mCurrent ? &*mCurrent : nullptr;
}

// The position in the list becomes the value of the enumeration, so the order of the names must
// match it. Capitals count here.
size_t Fields::IndexOf(const DataNode& pNode, std::initializer_list<const char*> pNames) {
    auto text = pNode.As<std::string>();
    auto found = std::find(pNames.begin(), pNames.end(), text);
    if (found == pNames.end()) {
        std::string names;
        for (const char* name : pNames) {
            names.append(names.empty() ? "" : ", ").append(name);
        }
        pNode.Fail("is \"" + text + "\" and must be one of " + names);
    }
    return static_cast<size_t>(found - pNames.begin());
}

// Has to run after Describe(), when mTaken is complete. Without it a misspelt field would go
// unnoticed and the real one would keep its old value.
void Fields::RefuseUnknown() const {
    for (const auto& [name, node] : mFile->Members()) {
        if (std::find(mTaken.begin(), mTaken.end(), name) == mTaken.end()) {
            node.Fail("is no field here");
        }
    }
}

}  // namespace Engine
