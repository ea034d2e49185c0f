#include "print/PrintContext.h"

#include "print/document/PrintCalloutNumberCounter.h"
#include "print/document/PrintElementSet.h"
#include "print/document/VeskPrintDrawer.h"
#include "stat/counting/RecordAdders.h"

PrintContext::PrintContext(BaseViewThreadContext& context)
    : m_context(context), m_drawer(std::make_unique<VeskPrintDrawer>(context)),
      m_elementSet(std::make_unique<PrintElementSet>(context)),
      m_calloutCounter(std::make_unique<PrintCalloutNumberCounter>()) {}

PrintContext::~PrintContext() = default;

void PrintContext::EnterPreview() {
    m_elementSet->Rebuild();
    m_drawer->SetRootElement(m_elementSet->GetRoot());
    m_elementSet->InstallPreviewCommands();
}

void PrintContext::LeavePreview() {
    m_elementSet->RemovePreviewCommands();
    ExtStat::AddPrintRecord(m_context, m_drawer->WasPrinted());
    m_drawer->ClearPrinted();
}
