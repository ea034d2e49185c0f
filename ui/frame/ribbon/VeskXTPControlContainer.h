#pragma once

#include "api/util/ControlPlacement.h"
#include "platform/objects/ComPtr.h"
#include "platform/ribbon/CXTPControls.h"

class BaseViewThreadContext;

/// Keeps the controls of a ribbon group, a tool bar or a menu in the order of their placement codes. Equal codes stand
/// in the order of adding. A control with a tag is offered to the quick access bar.
class VeskXTPControlContainer {
public:
    /// A control with its placement, and whatever must live as long as it stands there.
    class Item {
    public:
        virtual ~Item() = default;

        const CXTPControlPtr& GetControl() const { return m_control; }
        const ControlPlacement& GetPlacement() const { return m_placement; }
        const std::wstring& GetPlacementCode() const { return m_code; }
        /// The identity of the API object that the item wraps; null for one of the program's own controls.
        IUnknown* GetObject() const { return m_object.Get(); }

    protected:
        Item(CXTPControlPtr control, ControlPlacement placement);
        /// Placed by the object's IControlPlacement, or without one first. Throws for a faulty XML placement.
        Item(CXTPControlPtr control, IUnknown* object);

    private:
        CXTPControlPtr m_control;
        ComPtr<IUnknown> m_object;
        ControlPlacement m_placement;
        std::wstring m_code;
    };

    /// One of the program's own controls, which takes the id.
    class ItemInternal final : public Item {
    public:
        ItemInternal(CXTPControlPtr control, WORD id, ControlPlacement placement);
    };

    class ItemContainedControl;

    virtual ~VeskXTPControlContainer() = default;

    /// Throws Tesvil::exception "invalid control" for an item without a control.
    void AddItem(std::shared_ptr<Item> item);
    /// Adds the item that MakeItem makes of an API object, or else a button for it, and returns its control. Throws
    /// "invalid control" for an object that is no command either.
    CXTPControl& AddItem(IUnknown* object);

    /// Throws Tesvil::exception "unknown control" when no item wraps the object.
    void RemoveItem(IUnknown* object);
    void RemoveAllItems();

    const std::vector<std::shared_ptr<Item>>& GetItems() const { return m_items; }
    /// Null until the container is bound to a view.
    BaseViewThreadContext* GetContext() const { return m_context; }

protected:
    explicit VeskXTPControlContainer(CXTPControls& controls, BaseViewThreadContext* context = nullptr)
        : m_controls(controls), m_context(context) {}

    void SetContext(BaseViewThreadContext& context) { m_context = &context; }

    /// For objects that are to be something other than a plain button, such as those that contain a control of the API;
    /// null for the rest.
    virtual std::shared_ptr<Item> MakeItem(IUnknown* object);
    /// Only for a container that is bound to a view.
    std::shared_ptr<Item> MakeButton(IUnknown* command) const;

    virtual void OnItemAdded(const Item&) {}

    /// Tells an item's control where it stands, after every change. By default a line parts the columns.
    virtual void Place(const Item& item, const Item* previous);

private:
    void PlaceAll();

    CXTPControls& m_controls;
    BaseViewThreadContext* m_context;
    std::vector<std::shared_ptr<Item>> m_items;
};
