#include "plugins/notes/model/Exceptions.h"

#include "platform/text/CodePages.h"

tstd::uexception::uexception(std::wstring text) : m_text(std::move(text)), m_narrow(Platform::ToUtf8(m_text)) {}
