#pragma once

#include <string>
#include <vector>

namespace HtmlGen {

/// Renders a ClearSilver template with values that it pulls from a host as the template asks for them. A name that
/// no host knows reads as an empty text, so templates test with "if:Name", not "if:?Name". Values are written as they
/// are, except inside an "escape" block.
class Generator {
public:
    /// A value host. Names are dotted, and all texts are UTF-8. An empty answer means that the host does not know.
    class ICallback {
    public:
        virtual std::string Value(const std::string& name) = 0;
        virtual std::vector<std::string> Children(const std::string& name) = 0;

        /// The text of a template that another includes.
        virtual std::string LoadFile(const std::string& /*name*/) { return {}; }

    protected:
        ~ICallback() = default;
    };

    /// The host is not owned.
    explicit Generator(ICallback* host) : m_host(host) {}

    /// Throws Tesvil::exception for a template that does not parse, and passes on what a host throws. An error while
    /// rendering is logged and gives an empty text; so does a loop or a macro that runs away.
    std::wstring Generate(const std::string& templateText) const;

private:
    ICallback* m_host;
};

} // namespace HtmlGen
