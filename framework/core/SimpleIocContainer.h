#pragma once

#include "framework/logging/HLog.h"
#include "framework/util/TypeName.h"

#include <deque>
#include <memory>
#include <typeindex>
#include <unordered_map>

namespace ZelFramework::Core {

/// One shared object for a container, or a new one every time.
enum class ObjectScope { Single, Transient };

class SimpleIocContainer;

/// Says that an ImplementType is made where a BindType is asked for. Set up by chaining:
///
///     container.Bind<IService, Timers>().AsSingle();
struct ObjectDescriptor {
    std::type_index BindType;
    std::type_index ImplementType;
    ObjectScope Scope;
    std::string Key;  ///< empty: asked for without one

    std::shared_ptr<void> (*Create)(SimpleIocContainer&);
    std::shared_ptr<void> (*ToBindType)(const std::shared_ptr<void>&);

    ObjectDescriptor& AsSingle() { return Scope = ObjectScope::Single, *this; }
    ObjectDescriptor& AsTransient() { return Scope = ObjectScope::Transient, *this; }
};

/// Makes objects where only their interface is known. What an object needs itself, it says in a function of its own:
///
///     static std::shared_ptr<Guide> Create(SimpleIocContainer& pContainer) {
///         return std::make_shared<Guide>(pContainer.Resolve<ITimers>());
///     }
///
/// A type without Create is made by its default constructor. A request that nothing answers gives null and a log line.
/// Main thread only.
class SimpleIocContainer {
public:
    SimpleIocContainer() = default;
    SimpleIocContainer(const SimpleIocContainer&) = delete;
    SimpleIocContainer& operator=(const SimpleIocContainer&) = delete;

    /// The first of several for one interface answers.
    template <class Interface, class Implement>
    ObjectDescriptor& Bind() {
        return Add<Interface, Implement>(ObjectScope::Transient, "");
    }
    template <class Interface, class Implement>
    ObjectDescriptor& BindByKey(std::string pKey) {
        return Add<Interface, Implement>(ObjectScope::Single, std::move(pKey));
    }

    /// A class that nothing is bound to is made anew every time.
    template <class Interface>
    std::shared_ptr<Interface> Resolve() {
        for (ObjectDescriptor& one : mDescriptors) {
            if (one.BindType == typeid(Interface)) {
                return std::static_pointer_cast<Interface>(one.ToBindType(GetObject(one)));
            }
        }
        if constexpr (std::is_class_v<Interface> && !std::is_abstract_v<Interface>) {
            return Create<Interface>(*this);
        }
        HLog::Error("SimpleDiContainer Resolve error! 类型 {0} 尚未绑定", TypeName<Interface>());
        return nullptr;
    }

    template <class Interface, class Implement>
    std::shared_ptr<Implement> Resolve() {
        for (ObjectDescriptor& one : mDescriptors) {
            if (one.BindType == typeid(Interface) && one.ImplementType == typeid(Implement)) {
                return std::static_pointer_cast<Implement>(GetObject(one));
            }
        }
        HLog::Error("SimpleDiContainer Resolve error! 类型 {0} {1} 尚未绑定", TypeName<Interface>(),
                    TypeName<Implement>());
        return nullptr;
    }

    template <class Interface>
    std::shared_ptr<Interface> ResolveByKey(std::string_view pKey) {
        for (ObjectDescriptor& one : mDescriptors) {
            if (one.Key == pKey && one.BindType == typeid(Interface)) {
                return std::static_pointer_cast<Interface>(one.ToBindType(GetObject(one)));
            }
        }
        HLog::Error("SimpleDiContainer ResolveByKey error! 类型 {0} 尚未绑定, key : {1}", TypeName<Interface>(), pKey);
        return nullptr;
    }

private:
    template <class T>
    static std::shared_ptr<T> Create(SimpleIocContainer& pContainer) {
        if constexpr (requires { T::Create(pContainer); }) {
            return T::Create(pContainer);
        } else {
            return std::make_shared<T>();
        }
    }

    template <class Interface, class Implement>
    ObjectDescriptor& Add(ObjectScope pScope, std::string pKey) {
        return mDescriptors.emplace_back(ObjectDescriptor{
            typeid(Interface), typeid(Implement), pScope, std::move(pKey),
            [](SimpleIocContainer& pSelf) -> std::shared_ptr<void> { return Create<Implement>(pSelf); },
            [](const std::shared_ptr<void>& pObject) -> std::shared_ptr<void> {
                return std::shared_ptr<Interface>(std::static_pointer_cast<Implement>(pObject));
            }});
    }

    std::shared_ptr<void> GetObject(ObjectDescriptor& pDescriptor) {
        if (pDescriptor.Scope == ObjectScope::Transient) {
            return pDescriptor.Create(*this);
        }
        if (auto found = mSingles.find(pDescriptor.ImplementType); found != mSingles.end()) {
            return found->second;
        }
        return mSingles[pDescriptor.ImplementType] = pDescriptor.Create(*this);
    }

    std::deque<ObjectDescriptor> mDescriptors;
    std::unordered_map<std::type_index, std::shared_ptr<void>> mSingles;  // by implementation
};

}  // namespace ZelFramework::Core
