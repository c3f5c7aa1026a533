#pragma once

#include <glm/mat4x4.hpp>
#include <glm/vec4.hpp>

#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

namespace Engine {

class Texture;

/// The name of a shader value, "_Color". Making one looks the name up; who uses it every frame keeps it.
class Property {
public:
    Property(const char* pName) : Property(std::string_view(pName)) {}
    Property(const std::string& pName) : Property(std::string_view(pName)) {}
    Property(std::string_view pName);
    const std::string& Name() const;
    bool operator==(const Property&) const = default;

private:
    int mId;
};

using PropertyValue = std::variant<float, glm::vec4, glm::mat4, std::vector<glm::vec4>, std::shared_ptr<Texture>>;

/// Values for shaders by name: those of a material, of a single renderer, or of everything.
class Properties {
public:
    void Set(Property pName, PropertyValue pValue);
    void Remove(Property pName);
    void Clear() { mValues.clear(); }

    bool Empty() const { return mValues.empty(); }
    size_t Size() const { return mValues.size(); }
    const PropertyValue* Find(Property pName) const {
        for (const auto& [name, value] : mValues) {
            if (name == pName) {
                return &value;
            }
        }
        return nullptr;
    }
    template <class T>
    T Get(Property pName, T pDefault = T()) const {
        const PropertyValue* value = Find(pName);
        const T* found = value ? std::get_if<T>(value) : nullptr;
        return found ? *found : pDefault;
    }

    /// What holds wherever a material does not say otherwise.
    static Properties& Global();

private:
    std::vector<std::pair<Property, PropertyValue>> mValues;
};

}  // namespace Engine
