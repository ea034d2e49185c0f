#include "ui/html/pages/Generator.h"

#include "core/log/Log.h"
#include "core/text/Conversion.h"
#include "ui/html/pages/ClearSilver.h"
#include "ui/html/pages/HostedData.h"

#include <cstring>
#include <memory>

namespace HtmlGen {
namespace {

using Parser = std::unique_ptr<CSPARSE, decltype([](CSPARSE* parser) { cs_destroy(&parser); })>;

NEOERR* LoadIncluded(void* data, HDF*, const char* name, char** contents) {
    *contents = strdup(static_cast<HostedData*>(data)->LoadFile(name).c_str());
    return STATUS_OK;
}

NEOERR* Append(void* output, char* chunk) {
    static_cast<std::string*>(output)->append(chunk);
    return STATUS_OK;
}

Parser Parse(HostedData& data, const std::string& templateText) {
    CSPARSE* made = nullptr;
    ThrowOnEngineError(cs_init(&made, data.Root()));
    Parser parser(made);
    cs_register_fileload(made, &data, LoadIncluded);
    // The parser cuts up its text and frees it.
    char* const text = strdup(templateText.c_str());
    ThrowOnEngineError(cs_parse_string(made, text, std::strlen(text)));
    return parser;
}

void LogRenderingError(NEOERR* error) {
    STRING text;
    string_init(&text);
    nerr_error_string(error, &text);
    VeskLog::Log<VeskLog::lvl::ERROR>(L"HtmlGen") << "can't render a template: " << (text.buf ? text.buf : "");
    string_clear(&text);
    nerr_ignore(&error);
}

} // namespace

std::wstring Generator::Generate(const std::string& templateText) const {
    HostedData data(*m_host);
    const Parser parser = Parse(data, templateText);
    std::string output;
    if (NEOERR* error = cs_render(parser.get(), &output, Append)) {
        LogRenderingError(error);
        output.clear();
    }
    data.RethrowHostError();
    return DecodeUtf8Text(output);
}

} // namespace HtmlGen
