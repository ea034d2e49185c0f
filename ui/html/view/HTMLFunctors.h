#pragma once

#include "ui/html/view/IElementHTMLiteEventHandler.h"

#include <string>

/// A call to an element's owner that waits for the message loop.
class IHTMLFunctor {
public:
    virtual ~IHTMLFunctor() = default;
    virtual void Invoke() = 0;
};

class HTMLLinkFunctor : public IHTMLFunctor {
public:
    HTMLLinkFunctor(std::wstring link, IElementHTMLiteEventHandler& owner) : m_link(std::move(link)), m_owner(owner) {}

    void Invoke() override { m_owner.OnLink(m_link); }

private:
    std::wstring m_link;
    IElementHTMLiteEventHandler& m_owner;
};

class HTMLButtonClickFunctor : public IHTMLFunctor {
public:
    HTMLButtonClickFunctor(IElementHTMLiteEventHandler& owner, std::wstring id) : m_owner(owner), m_id(std::move(id)) {}

    void Invoke() override { m_owner.OnButton(m_id); }

private:
    IElementHTMLiteEventHandler& m_owner;
    std::wstring m_id;
};

class HTMLMouseClickFunctor : public IHTMLFunctor {
public:
    HTMLMouseClickFunctor(IElementHTMLiteEventHandler& owner, bool secondary, POINT point)
        : m_owner(owner), m_secondary(secondary), m_point(point) {}

    void Invoke() override {
        if (m_secondary)
            m_owner.OnRightClick(m_point.x, m_point.y);
        else
            m_owner.OnLeftClick(m_point.x, m_point.y);
    }

private:
    IElementHTMLiteEventHandler& m_owner;
    bool m_secondary;
    POINT m_point;
};
