#include "core/text/FilledText.h"

#include "core/text/Replace.h"
#include "core/text/StringResource.h"

std::wstring FillText(std::wstring text, std::initializer_list<Placeholder> placeholders) {
    for (const auto& [name, value] : placeholders)
        ReplaceAll(text, name, value);
    return text;
}

std::wstring FillStringResource(UINT id, std::initializer_list<Placeholder> placeholders) {
    return FillText(LoadStringResource(id), placeholders);
}

std::wstring StringResourceWithName(UINT id, std::wstring_view name) {
    return FillStringResource(id, {{L"{name}", name}});
}
