#pragma once

#include "platform/Types.h"

#include <string>

struct MapiMessage {
    std::wstring subject;
    std::wstring noteText;
    std::wstring attachment; ///< The path of a file that must stay until the user has sent the letter.
};

constexpr ULONG SUCCESS_SUCCESS = 0;
constexpr ULONG MAPI_E_FAILURE = 2;        ///< No mail program took the letter.
constexpr ULONG MAPI_E_NOT_SUPPORTED = 26; ///< The system can't hand letters to mail programs.

/// Opens the letter in the user's mail program, through xdg-email. Waits some seconds for a failure; what goes wrong
/// later counts as success.
ULONG MAPISendMail(const MapiMessage& message);
