#pragma once

#include "platform/objects/ComPtr.h"
#include "print/elements/IPrintElement.h"

#include <array>
#include <vector>

class BaseViewThreadContext;
class PrintElementHilighter;
class VeskRibbonGroup;

/// The elements of a view's document. The user switches them on and off in the preview, which shows all changes at its
/// next idle moment.
class PrintElementSet {
public:
    explicit PrintElementSet(BaseViewThreadContext& context) : m_context(context) {}

    /// Makes all elements anew, with everything switched on.
    void Rebuild();

    /// Made on first request.
    PrintElementPtr GetRoot();

    // Null while there is none.
    PrintElementPtr GetMapElement() const { return Get(Map); }
    PrintElementPtr GetCalloutSetElement() const { return Get(CalloutSet); }
    PrintElementPtr GetCommentElement() const { return Get(Comment); }
    PrintElementPtr GetDirectoryElement() const { return Get(Directory); }
    PrintElementPtr GetInformationElement() const { return Get(Information); }

    bool IsIncluded(const PrintElementPtr& element) const;
    /// The pages are laid out again, and the preview shows the first element that was switched on. Unless the change is
    /// quiet, it points that out. The cards of the numbers on the map go and come with it.
    void SetIncluded(const PrintElementPtr& element, bool included, bool quiet = false);

    /// For the preview, once it has drawn the changed document.
    void ApplyPendingChanges();

    /// The document's view.
    BaseViewThreadContext& GetContext() const { return m_context; }

    // For the elements and their commands.

    /// Whether the preview shows the document.
    bool IsInPreview() const;
    /// An element has another layout, which the preview shows at once.
    void LayOutAnew() const;
    /// An element draws other things over the page, at that place of the preview's window.
    void RepaintPreview(const RECT& place) const;

    // The elements' own commands in the preview's ribbon.
    void InstallPreviewCommands();
    void InstallPreviewCommand(VeskRibbonGroup& group, ComPtr<IUnknown> command);
    void RemovePreviewCommands();

private:
    /// As they stand on paper.
    enum Kind { Advertisement, CriteriaLine, Map, Comment, CalloutSet, Directory, Information, KindCount };
    struct Change {
        PrintElementPtr element;
        bool included;
        bool quiet;
    };

    using LayoutSource = std::shared_ptr<Private::IPrintElementLayoutManagerInt>;

    void PointOut(const Change& change, const LayoutSource& root, PrintElementHilighter& highlighter) const;
    PrintElementPtr Get(Kind kind) const { return m_elements[kind]; }
    VeskRibbonGroup* FindCommandGroup() const;

    BaseViewThreadContext& m_context;
    PrintElementPtr m_root;
    std::array<PrintElementPtr, KindCount> m_elements;
    std::vector<Change> m_pendingChanges;
    std::vector<ComPtr<IUnknown>> m_previewCommands;
};
