#pragma once

#include <memory>

class BaseViewThreadContext;
class PrintCalloutNumberCounter;
class PrintElementSet;
class VeskPrintDrawer;

/// What one view prints: the document's elements, and the drawer that lays them out and draws the pages.
class PrintContext {
public:
    /// The context must outlive the object.
    explicit PrintContext(BaseViewThreadContext& context);
    ~PrintContext();

    /// Makes the elements anew, and gives the preview's ribbon their commands.
    void EnterPreview();
    /// Takes the commands back, and counts whether something was printed.
    void LeavePreview();

    VeskPrintDrawer& GetDrawer() const { return *m_drawer; }
    PrintElementSet& GetElementSet() const { return *m_elementSet; }
    PrintCalloutNumberCounter& GetCalloutCounter() const { return *m_calloutCounter; }

private:
    BaseViewThreadContext& m_context;
    std::unique_ptr<VeskPrintDrawer> m_drawer;
    std::unique_ptr<PrintElementSet> m_elementSet;
    std::unique_ptr<PrintCalloutNumberCounter> m_calloutCounter;
};
