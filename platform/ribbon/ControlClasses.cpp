#include "platform/ribbon/ControlClasses.h"

#include <map>

namespace {

std::map<std::wstring, CXTPControlPtr (*)()> classes;

} // namespace

void RegisterControlClass(const std::wstring& name, CXTPControlPtr (*make)()) {
    classes[name] = make;
}

CXTPControlPtr MakeControlOfClass(const std::wstring& name) {
    const auto found = classes.find(name);
    return found == classes.end() ? nullptr : found->second();
}
