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
    HostedData& values = *static_cast<HostedData*>(data);
    const std::string text = values.LoadFile(name);
    if (!values.MayEvaluate(text.c_str()))
        return nerr_raise(NERR_OUTOFRANGE, "the template %s does not come to an end", name);
    *contents = strdup(text.c_str());
    return STATUS_OK;
}

/// Collects the page, and stops a template that runs away. The engine has no limits of its own, but it hands over the
/// text before each tag, even an empty one, so every turn of a loop and every call of a macro comes by here.
class Output {
public:
    explicit Output(const CSPARSE& parser) : m_parser(parser) {}

    static NEOERR* Append(void* self, char* chunk) {
        Output& output = *static_cast<Output*>(self);
        const std::string_view text = chunk ? chunk : "";
        output.m_work += kWorkOfChunk + text.size() + output.SizeOfLocals();
        if (output.m_work > kMostWork)
            return nerr_raise(NERR_OUTOFRANGE, "the template does not come to an end");
        if (output.m_stack.IsTooDeep())
            return nerr_raise(NERR_OUTOFRANGE, "the template is nested too deeply");
        output.m_text += text;
        return STATUS_OK;
    }

    const std::string& Text() const { return m_text; }

private:
    // Work is counted in bytes handled.
    static constexpr std::size_t kMostWork = 64 << 20;
    static constexpr std::size_t kWorkOfChunk = 64;

    /// A macro that doubles its argument fills the memory long before the stack.
    std::size_t SizeOfLocals() const {
        std::size_t size = 0;
        for (const CS_LOCAL_MAP* local = m_parser.locals; local; local = local->next)
            size += 1 + (local->map_alloc && local->s ? std::strlen(local->s) : 0);
        return size;
    }

    const CSPARSE& m_parser;
    const StackGuard m_stack{};
    std::size_t m_work = 0;
    std::string m_text;
};

void LogRenderingError(NEOERR* error) {
    STRING text;
    string_init(&text);
    nerr_error_string(error, &text);
    VeskLog::Log<VeskLog::lvl::ERROR>(L"HtmlGen") << "can't render a template: " << (text.buf ? text.buf : "");
    string_clear(&text);
    nerr_ignore(&error);
}

/// Null, after logging it, for a template whose values bring each other in without end.
Parser Parse(HostedData& data, const std::string& templateText) {
    if (templateText.size() > kLongestTemplate)
        throw Tesvil::exception(kEngineError);
    CSPARSE* made = nullptr;
    ThrowOnEngineError(cs_init(&made, data.Root()));
    Parser parser(made);
    cs_register_fileload(made, &data, LoadIncluded);
    // The parser cuts up its text and frees it.
    char* const text = strdup(templateText.c_str());
    NEOERR* const error = cs_parse_string(made, text, std::strlen(text));
    if (nerr_match(error, NERR_OUTOFRANGE)) {
        LogRenderingError(error);
        return nullptr;
    }
    ThrowOnEngineError(error);
    return parser;
}

} // namespace

std::wstring Generator::Generate(const std::string& templateText) const {
    HostedData data(*m_host);
    const Parser parser = Parse(data, templateText);
    if (!parser)
        return {};
    Output output(*parser);
    NEOERR* const error = cs_render(parser.get(), &output, Output::Append);
    const bool rendered = error == STATUS_OK;
    if (!rendered)
        LogRenderingError(error);
    data.RethrowHostError();
    return rendered ? DecodeUtf8Text(output.Text()) : std::wstring();
}

} // namespace HtmlGen
