#pragma once

/// Something that wants to be called later, from the message loop.
class DelayedAction {
public:
    virtual void Run(int parameter) = 0;

protected:
    ~DelayedAction() = default;
};
