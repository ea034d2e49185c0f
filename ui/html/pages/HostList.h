#pragma once

#include "ui/html/pages/Hosts.h"

#include <memory>

namespace HtmlGen {

/// Makes and keeps the hosts of one rendering. They answer in the order of their adding.
class HostList {
public:
    template <class Host, class... Arguments>
    void Add(Arguments&&... arguments) {
        auto host = std::make_shared<Host>(std::forward<Arguments>(arguments)...);
        m_hosts.push_back(host.get());
        m_owned.push_back(std::move(host));
    }

    void AddValue(std::string name, std::string value) { Add<SimpleValueHost>(std::move(name), std::move(value)); }

    /// The elements must outlive the rendering.
    template <class Element, class Accessor>
    void AddList(std::string name, const std::vector<Element>& elements, Accessor accessor) {
        Add<SimpleRangeHost<decltype(elements.begin())>>(std::move(name), elements.begin(), elements.end(), accessor);
    }

    /// Fails as Generator::Generate does.
    std::wstring Render(const std::string& templateText) const {
        ComplexHost host(m_hosts);
        return Generator(&host).Generate(templateText);
    }

private:
    std::vector<Generator::ICallback*> m_hosts;
    std::vector<std::shared_ptr<Generator::ICallback>> m_owned;
};

} // namespace HtmlGen
