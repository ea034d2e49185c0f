#include "print/elements/DirectoryCellPrintElement.h"
#include "print/elements/PrintElementImpl.h"
#include "print/elements/PrintElements.h"
#include "strings/PrintElementText.h"

#include "api/idl/BaseView.h"
#include "api/idl/Directory.h"
#include "api/idl/PrintHidden.h"
#include "api/util/AskOrNothing.h"
#include "api/util/rasters/RasterSets.h"
#include "core/text/FilledText.h"
#include "directory/DirectoryCollection.h"
#include "print/commands/ElementCommands.h"
#include "print/document/PrintElementSet.h"
#include "print/printer/PrinterLog.h"

#include <algorithm>

using namespace VeskCore;

namespace {

using Controller = ComPtr<IDirectoryViewCellController>;
using Customization = VeskHidden::IDirectoryPrintCustomizationViewCellController;
using Printable = IDirectoryPrintableViewCellController;

constexpr int kMostCells = 201;
/// Of one card. A plug-in's may name any number.
constexpr LONG kMostCommands = 100;
constexpr std::wstring_view kWholeWidthProperty = L"Vesk.Print.WholeWidth";

/// False for a card that cannot tell.
bool SpansWholeWidth(const Controller& controller) {
    const auto properties = controller.As<IPropertySet>();
    Variant value;
    return properties && SUCCEEDED(properties->get_Property(Bstr(kWholeWidthProperty).Get(), value.Receive())) &&
           value.vt == VT_BOOL && value.boolVal == VARIANT_TRUE;
}

/// False for a card that cannot tell.
bool CanPrint(const Controller& controller) {
    const auto printable = controller.As<Printable>();
    VARIANT_BOOL can = VARIANT_FALSE;
    return printable && SUCCEEDED(printable->get_CanPrint(&can)) && can == VARIANT_TRUE;
}

/// Null for a card that is not to be printed, is empty, or fails.
PrintElementPtr MakeCell(const Controller& controller) try {
    if (!CanPrint(controller))
        return nullptr;
    const auto printable = controller.As<Printable>();
    const std::wstring html = Ask(printable, &Printable::MakePrintContent);
    if (html.empty())
        return nullptr;
    return CreateDirectoryCellPrintElement(html, VeskUtil::ReadImageMap(Ask(printable, &Printable::get_PrintImages)),
                                           SpansWholeWidth(controller));
} catch (const std::exception& error) {
    LogPrinterError(std::string("Can't print a card: ") + error.what());
    return nullptr;
}

/// The cards of the directory's active page, in columns.
class DirectoryPrintElement final : public print_impl::PrintElementAndJobWithColumnLayoutImpl,
                                    public Private::IPrintElementDirectoryInt,
                                    public Private::IPrintPreviewCustomCommandOwner {
public:
    DirectoryPrintElement(PrintElementSet& elements, DirectoryCollection& directories);
    ~DirectoryPrintElement() override;

    void RebuildCells() override;

    int GetCustomCommandCount() const override { return static_cast<int>(m_cardCommands.size()) + 1; }
    ComPtr<IUnknown> GetCustomCommand(int index) override;

private:
    class DirectoryPrintElementFeedback;

    struct CardCommand {
        std::wstring tag;
        ComPtr<IUnknown> command;
    };

    void GatherCommands();
    void AddCommandsOf(Customization& card);

    DirectoryCollection& m_directories;
    ComPtr<DirectoryPrintElementFeedback> m_feedback;
    std::vector<CardCommand> m_cardCommands;
    ComPtr<IUnknown> m_ownCommand;
};

/// Cards call it when they would print something else. They may keep it longer than the element lives.
class DirectoryPrintElement::DirectoryPrintElementFeedback final : public Object<VeskHidden::IPrintElementFeedback> {
public:
    explicit DirectoryPrintElementFeedback(PrintElementSet& elements) : m_elements(&elements) {}

    void Detach() { m_elements = nullptr; }

    /// E_FAIL outside the preview.
    HRESULT Update() override {
        return ApiCall([&] {
            if (!m_elements || !m_elements->IsInPreview())
                RefuseCall(E_FAIL);
            PrintElementSet& elements = *m_elements;
            const PrintElementPtr directory = elements.GetDirectoryElement();
            auto* cards = dynamic_cast<Private::IPrintElementDirectoryInt*>(directory.get());
            if (!cards)
                RefuseCall(E_FAIL);
            cards->RebuildCells();
            if (elements.IsIncluded(directory))
                elements.SetIncluded(directory, true);
        });
    }

private:
    PrintElementSet* m_elements;
};

DirectoryPrintElement::DirectoryPrintElement(PrintElementSet& elements, DirectoryCollection& directories)
    : PrintElementAndJobWithColumnLayoutImpl(elements), m_directories(directories),
      m_feedback(MakeObject<DirectoryPrintElementFeedback>(elements)) {
    RebuildCells();
    GatherCommands();
}

DirectoryPrintElement::~DirectoryPrintElement() {
    m_feedback->Detach();
}

void DirectoryPrintElement::RebuildCells() {
    m_entries.clear();
    const auto controllers = m_directories.GetActivePageCells();
    int leftOut = 0;
    for (const Controller& controller : *controllers) {
        if (GetElementCount() == kMostCells)
            leftOut += CanPrint(controller);
        else if (PrintElementPtr cell = MakeCell(controller))
            AddElement(std::move(cell), true);
    }
    if (leftOut > 0)
        AddElement(
            CreateDirectoryCellPrintElement(FillStringResource(PrintElementText::kCardsLeftOut,
                                                               {{L"{shown}", std::to_wstring(kMostCells)},
                                                                {L"{all}", std::to_wstring(kMostCells + leftOut)}}),
                                            nullptr, true),
            true);
}

void DirectoryPrintElement::GatherCommands() {
    const auto controllers = m_directories.GetActivePageCells();
    for (const Controller& controller : *controllers)
        if (const auto card = controller.As<Customization>())
            AddCommandsOf(*card.Get());
}

void DirectoryPrintElement::AddCommandsOf(Customization& card) {
    card.SetPrintFeedback(m_feedback.As<IUnknown>().Get());
    const LONG count = std::min(AskOrNothing(&card, &Customization::get_CommandCount), kMostCommands);
    for (LONG index = 0; index < count; ++index) {
        const auto command = AskOrNothing(&card, &Customization::GetCommand, index);
        std::wstring tag = AskOrNothing(command, &IControlAppearance::get_Tag);
        if (!tag.empty() && std::ranges::find(m_cardCommands, tag, &CardCommand::tag) == m_cardCommands.end())
            m_cardCommands.push_back(
                {std::move(tag), MakeDirectoryCommandWrapper(GetElementSet(), command.As<IUnknown>())});
    }
}

ComPtr<IUnknown> DirectoryPrintElement::GetCustomCommand(int index) {
    if (index < 0 || index >= GetCustomCommandCount())
        throw std::runtime_error("Invalid custom command index in DirectoryPrintElement");
    if (index < std::ssize(m_cardCommands))
        return m_cardCommands[index].command;
    if (!m_ownCommand)
        m_ownCommand = MakePrintDirectoryCommand(GetElementSet());
    return m_ownCommand;
}

} // namespace

PrintElementPtr CreateDirectoryPrintElement(PrintElementSet& elements, DirectoryCollection& directories) {
    return std::make_shared<DirectoryPrintElement>(elements, directories);
}
