#pragma once

#include <memory>
#include <string>

namespace jqMap {

class IJQMapProject;
class IJQObjectFactory;
struct XmlNode;

/// What an element of the project description becomes.
class IJQObject {
public:
    virtual ~IJQObject() = default;
    virtual void Load(const XmlNode& node, IJQObjectFactory& factory) = 0;
};

class IJQObjectFactory {
public:
    virtual ~IJQObjectFactory() = default;
    /// An object that has yet to load itself; null for an unknown element, which the loader skips.
    virtual std::unique_ptr<IJQObject> CreateObject(const std::string& element, IJQMapProject& project) = 0;
};

/// Takes the object out of the pointer if it is a T.
template <class T>
std::unique_ptr<T> TakeAs(std::unique_ptr<IJQObject>& object) {
    return std::unique_ptr<T>(dynamic_cast<T*>(object.get()) ? static_cast<T*>(object.release()) : nullptr);
}

} // namespace jqMap
