#pragma once

/// One setting, as dialogs and other readers see it.
template <class T>
class IOptionValueT {
public:
    virtual T Get() const = 0;
    virtual T GetDefault() const = 0;

    /// False, and nothing happens, when that is the value already. Otherwise every view that the option concerns has
    /// applied it when the call returns.
    virtual bool Set(const T& value) = 0;

protected:
    ~IOptionValueT() = default;
};
