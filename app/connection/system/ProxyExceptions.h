#pragma once

#include <string>

/// Whether the whole host name matches one entry of the system's exception list; case counts. In the entry "*" stands
/// for any run of characters; "?" and parentheses mean what they do in a regular expression. An entry that makes no
/// valid expression is logged and matches nothing.
bool CheckUrlMatchIEProxyExceptions(const std::string& entry, const std::string& host);
