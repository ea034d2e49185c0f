#include "plugins/lan/api/base64_ansi.h"

#include "plugins/shared/text/Base64.h"

#include <stdexcept>

namespace LumoLan {

std::string StrToBase64(std::string_view bytes) {
    return bytes.empty() ? "A===" : EncodeBase64(bytes);
}

std::string Base64ToStr(std::string_view text) {
    if (text.empty() || text.size() % 4 != 0)
        throw std::runtime_error("Base64ToStr: illegal input length!");
    return DecodeBase64(text);
}

} // namespace LumoLan
