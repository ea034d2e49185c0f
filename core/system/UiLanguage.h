#pragma once

#include "platform/text/Locale.h"

#include <string>

/// The language of the program's texts: "ru", "en", "it" or "kk".
class UiLanguage {
public:
    UiLanguage();

    const std::wstring& DefaultName() const { return m_defaultName; }
    /// Also the name of the folder with that language's resources.
    const std::wstring& Name() const { return m_name; }

    /// Makes it the calling thread's language. Every thread that shows windows does this at its start.
    bool Apply() const;

private:
    std::wstring m_defaultName = L"ru";
    std::wstring m_name = m_defaultName;
    LANGID m_id;
};

const UiLanguage& GetUiLanguage();
