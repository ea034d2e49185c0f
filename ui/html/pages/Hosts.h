#pragma once

#include "ui/html/pages/Generator.h"

#include <functional>
#include <iterator>
#include <string>
#include <vector>

namespace HtmlGen {

/// "0", "1", ... up to count - 1.
std::vector<std::string> MakeStringVector(std::size_t count);

/// Gives the first answer of its hosts, which it does not own.
class ComplexHost : public Generator::ICallback {
public:
    explicit ComplexHost(std::vector<ICallback*> hosts);

    /// Null hosts are skipped.
    explicit ComplexHost(ICallback* first, ICallback* second = nullptr, ICallback* third = nullptr,
                         ICallback* fourth = nullptr, ICallback* fifth = nullptr);

    std::string Value(const std::string& name) override;
    std::vector<std::string> Children(const std::string& name) override;
    std::string LoadFile(const std::string& name) override;

private:
    std::vector<ICallback*> m_hosts;
};

/// Knows no values, but the templates that others include.
class IncludeHost : public Generator::ICallback {
public:
    explicit IncludeHost(std::function<std::string(const std::string& name)> read) : m_read(std::move(read)) {}

    std::string Value(const std::string&) override { return {}; }
    std::vector<std::string> Children(const std::string&) override { return {}; }
    std::string LoadFile(const std::string& name) override { return m_read(name); }

private:
    std::function<std::string(const std::string& name)> m_read;
};

class SimpleValueHost : public Generator::ICallback {
public:
    SimpleValueHost(std::string name, std::string value) : m_name(std::move(name)), m_value(std::move(value)) {}

    std::string Value(const std::string& name) override { return name == m_name ? m_value : std::string(); }
    std::vector<std::string> Children(const std::string&) override { return {}; }

private:
    std::string m_name;
    std::string m_value;
};

/// A list named N: N is the number of elements, its children are the indexes, and N.index.Field is an element's field.
class ListHost : public Generator::ICallback {
public:
    std::string Value(const std::string& name) override;
    std::vector<std::string> Children(const std::string& name) override;

protected:
    explicit ListHost(std::string name) : m_name(std::move(name)) {}
    ~ListHost() = default;

    virtual std::size_t Count() const = 0;

    /// What it throws counts as an empty text.
    virtual std::string Field(std::size_t index, const std::string& field) const = 0;

private:
    std::string ElementValue(const std::string& indexAndField) const;

    std::string m_name;
};

/// A list over elements that it does not own.
template <class Iterator>
class SimpleRangeHost : public ListHost {
public:
    using Accessor = std::function<std::string(const std::iter_value_t<Iterator>& element, const std::string& field)>;

    SimpleRangeHost(std::string name, Iterator begin, Iterator end, Accessor accessor)
        : ListHost(std::move(name)), m_begin(begin), m_count(std::distance(begin, end)),
          m_accessor(std::move(accessor)) {}

private:
    std::size_t Count() const override { return m_count; }
    std::string Field(std::size_t index, const std::string& field) const override {
        return m_accessor(*std::next(m_begin, index), field);
    }

    Iterator m_begin;
    std::size_t m_count;
    Accessor m_accessor;
};

/// A list over its own copy of the elements.
template <class Element>
class SimpleArrayHost : public ListHost {
public:
    using Accessor = std::function<std::string(const Element& element, const std::string& field)>;

    SimpleArrayHost(std::string name, std::vector<Element> elements, Accessor accessor)
        : ListHost(std::move(name)), m_elements(std::move(elements)), m_accessor(std::move(accessor)) {}

private:
    std::size_t Count() const override { return m_elements.size(); }
    std::string Field(std::size_t index, const std::string& field) const override {
        return m_accessor(m_elements[index], field);
    }

    std::vector<Element> m_elements;
    Accessor m_accessor;
};

} // namespace HtmlGen
