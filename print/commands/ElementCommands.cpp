#include "print/commands/ElementCommands.h"

#include "app/view/actions/CheckBoxCommandBase.h"
#include "print/document/PrintElementSet.h"
#include "strings/PrintText.h"

#include <stdexcept>

using namespace VeskCore;
using Private::IPrintElementContainerInt;
using Private::IPrintElementInformationInt;
using Private::IPrintElementMapInt;

namespace {

/// Throws when the document lacks such an element.
template <class Interface>
Interface& Require(const PrintElementPtr& element) {
    if (auto* found = dynamic_cast<Interface*>(element.get()))
        return *found;
    throw std::runtime_error("the printed document lacks the element");
}

bool HasElements(const PrintElementPtr& container) {
    return Require<const IPrintElementContainerInt>(container).GetElementCount() > 0;
}

class PreviewCommand : public CheckBoxCommandBase {
protected:
    struct Appearance {
        const wchar_t* placementCode;
        const wchar_t* tag;
        UINT caption;
        UINT description;
    };

    PreviewCommand(PrintElementSet& elements, const Appearance& appearance) : m_elements(elements) {
        Init(appearance.placementCode, appearance.tag, appearance.caption, appearance.description);
    }

    BaseViewThreadContext& GetContext() const override { return m_elements.GetContext(); }
    /// The elements are made anew for every stay in the preview.
    PrintElementSet& GetElements() const { return m_elements; }
    bool IsMapIncluded() const { return GetElements().IsIncluded(GetElements().GetMapElement()); }

    void Toggle(const PrintElementPtr& element) const {
        Require<VeskHidden::IPrintElement>(element);
        GetElements().SetIncluded(element, !GetElements().IsIncluded(element));
    }

private:
    PrintElementSet& m_elements;
};

class PreviewCommand_PrintMap final : public PreviewCommand {
public:
    explicit PreviewCommand_PrintMap(PrintElementSet& elements)
        : PreviewCommand(elements, {L"1000Areas:0200", L"Vesk.PrintMapCommand", PrintText::kMap, PrintText::kMapTip}) {}

private:
    bool IsChecked() const override {
        Require<VeskHidden::IPrintElement>(GetElements().GetMapElement());
        return IsMapIncluded();
    }
    void Execute() override { Toggle(GetElements().GetMapElement()); }
};

class PreviewCommand_FullPageMap final : public PreviewCommand {
public:
    explicit PreviewCommand_FullPageMap(PrintElementSet& elements)
        : PreviewCommand(elements, {L"1000Areas:0600", L"Vesk.PrintFullPageMapCommand", PrintText::kFullPageMap,
                                    PrintText::kFullPageMapTip}) {}

private:
    IPrintElementMapInt& GetMap() const { return Require<IPrintElementMapInt>(GetElements().GetMapElement()); }

    bool IsEnabled() const override { return IsMapIncluded(); }
    bool IsChecked() const override { return GetMap().IsFullPage(); }
    void Execute() override {
        GetMap().SetFullPage(!GetMap().IsFullPage());
        GetElements().SetIncluded(GetElements().GetMapElement(), true);
    }
};

/// Of the callouts on the map. Their cards follow.
class PreviewCommand_PrintInfoCards final : public PreviewCommand {
public:
    explicit PreviewCommand_PrintInfoCards(PrintElementSet& elements)
        : PreviewCommand(elements, {L"1000Areas:0300", L"Vesk.PrintInfoCardsCommand", PrintText::kCallouts,
                                    PrintText::kCalloutsTip}) {}

    HRESULT get_Checked(VARIANT_BOOL* checked) override {
        return ApiResult(checked, [&] { return ReadState(); });
    }

private:
    static constexpr VARIANT_BOOL kSome = 2;

    VARIANT_BOOL ReadState() const {
        const PrintElementPtr map = GetElements().GetMapElement();
        if (!map)
            return VARIANT_FALSE;
        const auto& callouts = Require<const IPrintElementContainerInt>(map);
        const auto printed = std::ssize(callouts.GetVisibleElements());
        if (printed == 0)
            return VARIANT_FALSE;
        return printed == callouts.GetElementCount() ? VARIANT_TRUE : kSome;
    }

    bool IsEnabled() const override { return IsMapIncluded() && HasElements(GetElements().GetCalloutSetElement()); }

    void Execute() override {
        auto& callouts = Require<IPrintElementContainerInt>(GetElements().GetMapElement());
        const bool print = ReadState() != VARIANT_TRUE;
        for (int index = 0; index < callouts.GetElementCount(); ++index)
            callouts.SetElementVisible(index, print);
        GetElements().SetIncluded(GetElements().GetCalloutSetElement(), print);
    }
};

class PreviewCommand_PrintDirectory final : public PreviewCommand {
public:
    explicit PreviewCommand_PrintDirectory(PrintElementSet& elements)
        : PreviewCommand(elements,
                         {L"1000Areas:0400", L"Vesk.PrintDirectoryCommand", PrintText::kCards, PrintText::kCardsTip}) {}

private:
    PrintElementPtr GetDirectory() const { return GetElements().GetDirectoryElement(); }

    bool IsEnabled() const override { return HasElements(GetDirectory()); }
    bool IsChecked() const override { return HasElements(GetDirectory()) && GetElements().IsIncluded(GetDirectory()); }
    void Execute() override { Toggle(GetDirectory()); }
};

class PreviewCommand_PrintPageNumbers final : public PreviewCommand {
public:
    explicit PreviewCommand_PrintPageNumbers(PrintElementSet& elements)
        : PreviewCommand(elements, {L"1000Areas:0500", L"Vesk.PrintPageNumbersCommand", PrintText::kPageNumbers,
                                    PrintText::kPageNumbersTip}) {}

private:
    IPrintElementInformationInt& GetFooter() const {
        return Require<IPrintElementInformationInt>(GetElements().GetInformationElement());
    }

    bool IsChecked() const override { return GetFooter().IsShown(); }
    void Execute() override { GetFooter().SetShown(!GetFooter().IsShown(), IPrintElementInformationInt::User); }
};

/// Only the state is its own: for the rest it passes for the command that it wraps.
class PrintElementDirectory_CommandWrapper final : public Object<ICommandState> {
public:
    PrintElementDirectory_CommandWrapper(PrintElementSet& elements, ComPtr<IUnknown> command)
        : m_elements(elements), m_command(std::move(command)) {}

    HRESULT QueryInterface(const IID& iid, void** result) override {
        const HRESULT own = Object::QueryInterface(iid, result);
        return own == E_NOINTERFACE ? m_command->QueryInterface(iid, result) : own;
    }

    HRESULT get_Available(VARIANT_BOOL* available) override {
        return ApiResult(available, [&] { return AskCommand(&IControlState::get_Available); });
    }
    HRESULT get_Enabled(VARIANT_BOOL* enabled) override {
        return ApiResult(enabled, [&] {
            return IsLeftOut() ? VARIANT_BOOL(VARIANT_FALSE) : AskCommand(&ICommandState::get_Enabled);
        });
    }
    HRESULT get_Checked(VARIANT_BOOL* checked) override {
        return ApiResult(checked, [&] { return AskCommand(&ICommandState::get_Checked); });
    }

private:
    template <class Interface>
    VARIANT_BOOL AskCommand(HRESULT (Interface::*getter)(VARIANT_BOOL*)) const {
        const auto state = m_command.As<Interface>();
        if (!state)
            RefuseCall(E_NOINTERFACE);
        return Ask(state, getter);
    }

    bool IsLeftOut() const {
        return m_elements.IsInPreview() && !m_elements.IsIncluded(m_elements.GetDirectoryElement());
    }

    PrintElementSet& m_elements;
    const ComPtr<IUnknown> m_command;
};

} // namespace

ComPtr<IUnknown> MakePrintMapCommand(PrintElementSet& elements) {
    return VeskUtil::MakeCommand<PreviewCommand_PrintMap>(elements);
}

ComPtr<IUnknown> MakeFullPageMapCommand(PrintElementSet& elements) {
    return VeskUtil::MakeCommand<PreviewCommand_FullPageMap>(elements);
}

ComPtr<IUnknown> MakePrintInfoCardsCommand(PrintElementSet& elements) {
    return VeskUtil::MakeCommand<PreviewCommand_PrintInfoCards>(elements);
}

ComPtr<IUnknown> MakePrintDirectoryCommand(PrintElementSet& elements) {
    return VeskUtil::MakeCommand<PreviewCommand_PrintDirectory>(elements);
}

ComPtr<IUnknown> MakePrintPageNumbersCommand(PrintElementSet& elements) {
    return VeskUtil::MakeCommand<PreviewCommand_PrintPageNumbers>(elements);
}

ComPtr<IUnknown> MakeDirectoryCommandWrapper(PrintElementSet& elements, ComPtr<IUnknown> command) {
    return MakeObject<PrintElementDirectory_CommandWrapper>(elements, std::move(command));
}
