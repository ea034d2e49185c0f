#pragma once

#include "platform/ribbon/CXTPControl.h"

#include <vector>

/// The controls of a bar or a ribbon group, in their order. A control is in one collection at a time.
class CXTPControls {
public:
    static constexpr int kAtEnd = -1;

    explicit CXTPControls(ControlPlace place, CXTPCommandBar* bar = nullptr) : m_place(place), m_bar(bar) {}
    ~CXTPControls() { RemoveAll(); }
    CXTPControls(const CXTPControls&) = delete;
    CXTPControls& operator=(const CXTPControls&) = delete;

    /// Before the control at `index`; at the end for an index that is none. Returns the control.
    template <class Control>
    Control& Add(std::shared_ptr<Control> control, int index = kAtEnd) {
        Insert(control, index);
        return *control;
    }

    /// A new CXTPControlButton at the end.
    CXTPControl& AddButton(UINT id, std::wstring_view caption);

    /// False when it is not in the collection.
    bool Remove(const CXTPControl& control);
    void RemoveAll();

    int GetCount() const { return static_cast<int>(m_controls.size()); }

    /// Null, or -1, when there is none.
    CXTPControl* GetAt(int index) const;
    CXTPControl* FindControl(UINT id) const;
    int IndexOf(const CXTPControl& control) const;

    auto begin() const { return m_controls.begin(); }
    auto end() const { return m_controls.end(); }

    /// The bar that shows the controls from now on, or null.
    void SetBar(CXTPCommandBar* bar);

    /// Calls each control's OnIdleUpdate, which may add and remove controls.
    void OnIdleUpdate();

private:
    void Insert(const CXTPControlPtr& control, int index);

    ControlPlace m_place;
    CXTPCommandBar* m_bar;
    std::vector<CXTPControlPtr> m_controls;
};
