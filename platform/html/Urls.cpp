#include "platform/html/Urls.h"

#include "platform/files/Paths.h"
#include "platform/html/tree/Ascii.h"
#include "platform/text/CodePages.h"

#include <filesystem>
#include <fstream>

namespace Platform::Html {
namespace {

constexpr std::uintmax_t kLargestFile = 32 << 20;
constexpr std::string_view kFileScheme = "file://";

std::string PathOf(std::string_view url) {
    if (ToLower(url.substr(0, kFileScheme.size())) == kFileScheme) {
        url.remove_prefix(kFileScheme.size());
        // "file:///C:/x"
        if (url.size() > 2 && url[0] == '/' && url[2] == ':')
            url.remove_prefix(1);
    }
    return NativePath(FromUtf8(url));
}

} // namespace

std::string JoinUrl(const std::string& base, const std::string& url) {
    if (url.starts_with('/') || url.find(':') != url.npos)
        return url;
    return base.substr(0, base.find_last_of("/\\") + 1) + url;
}

std::string ReadLocalUrl(const std::string& url) {
    const std::string path = PathOf(url);
    if (!path.starts_with('/'))
        return {};
    std::error_code error;
    const std::uintmax_t size = std::filesystem::file_size(path, error);
    if (error || size > kLargestFile)
        return {};
    std::string bytes(size, '\0');
    std::ifstream file(path, std::ios::binary);
    return file.read(bytes.data(), std::ssize(bytes)) ? bytes : std::string();
}

} // namespace Platform::Html
