#include "api/host/CommandStringInterpreter.h"

#include "api/rows/Features.h"
#include "api/rows/QueryTypes.h"
#include "api/rows/VeskCOMDatabase.h"
#include "api/util/ApiCall.h"
#include "app/view/BaseViewThreadContext.h"
#include "core/text/StringResource.h"
#include "map/ui/MapView.h"
#include "platform/objects/SafeArray.h"
#include "platform/windows/Input.h"
#include "platform/windows/MessageBox.h"
#include "strings/StartText.h"
#include "ui/frame/FrameModeSwitcher.h"
#include "ui/search/VeskMainSearchRibbonGroup.h"

#include <span>

using namespace VeskCore;

namespace {

/// The scales at which one house is easily seen.
constexpr int kZoomScaleFrom = 5000;
constexpr int kZoomScaleTo = 5500;

/// The first may be left out.
constexpr std::wstring_view kAddressCriteria[] = {L"city", L"street", L"number"};

[[noreturn]] void Fail(const char* error, UINT textId, LONG position, const std::wstring& detail = {}) {
    const std::wstring text = LoadStringResource(textId) + L" #" + std::to_wstring(position) + detail;
    MessageBoxW(nullptr, text.c_str(), nullptr, MB_TASKMODAL | MB_ICONERROR);
    throw std::runtime_error(error);
}

} // namespace

Variant CommandStringInterpreter::Run(BaseViewThreadContext& context, ICommandLine& commandLine) {
    CommandStringInterpreter interpreter(context, commandLine);
    while (interpreter.m_position < interpreter.m_count)
        interpreter.RunCommand();
    return interpreter.PackResults();
}

CommandStringInterpreter::CommandStringInterpreter(BaseViewThreadContext& context, ICommandLine& commandLine)
    : m_context(context), m_commandLine(commandLine), m_count(Ask(&commandLine, &ICommandLine::get_ArgumentCount)) {}

void CommandStringInterpreter::RunCommand() {
    using Handler = void (CommandStringInterpreter::*)(std::wstring_view);
    static constexpr std::pair<std::wstring_view, Handler> kCommands[] = {
        {L"!find", &CommandStringInterpreter::Find},   {L"!show", &CommandStringInterpreter::Show},
        {L"!zoom", &CommandStringInterpreter::Zoom},   {L"!select", &CommandStringInterpreter::Select},
        {L"!clear", &CommandStringInterpreter::Clear}, {L"!AAFC", &CommandStringInterpreter::AddAdvertisers},
    };

    m_currentPosition = m_position++;
    m_currentItem = ReadText(m_currentPosition);

    const std::wstring_view item = m_currentItem;
    const std::size_t colon = item.find(L':');
    for (const auto& [name, handler] : kCommands)
        if (name == item.substr(0, colon))
            return (this->*handler)(colon == item.npos ? L"" : item.substr(colon + 1));
    FailOnItem();
}

std::wstring CommandStringInterpreter::ReadText(LONG position) const {
    const Variant argument = Ask(&m_commandLine, &ICommandLine::get_ArgumentValue, position);
    if (argument.vt != VT_BSTR || !argument.bstrVal)
        Fail("invalid argument type", StartText::kBadArgument, position);
    return argument.AsText();
}

std::vector<std::wstring> CommandStringInterpreter::TakeParameters() {
    std::vector<std::wstring> parameters;
    for (; m_position < m_count; ++m_position) {
        std::wstring text = ReadText(m_position);
        if (text.starts_with(L'!'))
            break;
        parameters.push_back(std::move(text));
    }
    return parameters;
}

Variant CommandStringInterpreter::PackResults() const {
    if (m_results.size() < 2)
        return m_results.empty() ? Variant() : m_results.front();

    Variant array;
    array.parray = SafeArrayCreateVector(VT_VARIANT, 0, static_cast<ULONG>(m_results.size()));
    if (!array.parray)
        throw _com_error(E_OUTOFMEMORY);
    array.vt = VT_ARRAY | VT_VARIANT;
    for (std::size_t index = 0; index < m_results.size(); ++index)
        Platform::PutElement(*array.parray, index, m_results[index]);
    return array;
}

void CommandStringInterpreter::FailOnItem() const {
    Fail("invalid command line item", StartText::kUnknownCommand, m_currentPosition, L": \"" + m_currentItem + L"\"");
}

MapView& CommandStringInterpreter::ShowMap() {
    m_context.GetViewModeSwitch().MakeStandardViewVisible();
    return m_context.GetMapView();
}

void CommandStringInterpreter::Find(std::wstring_view value) {
    if (value != QueryType::kMapBuilding)
        FailOnItem();
    const std::vector<std::wstring> parameters = TakeParameters();
    if (parameters.size() != 2 && parameters.size() != 3)
        Fail("invalid argument count", StartText::kBadArgumentCount, m_currentPosition);

    const ComPtr<IQuery> query = m_context.GetCOMDatabase().CreateQuery(value);
    const auto criteria = std::span(kAddressCriteria).last(parameters.size());
    for (std::size_t index = 0; index < parameters.size(); ++index)
        Tell(query, &IQuery::AddCriterion, criteria[index], parameters[index]);

    Tell(query, &IQuery::Execute);
    while (const auto row = Ask(query, &IQuery::Fetch))
        m_results.emplace_back(row.As<IUnknown>().Get());
}

void CommandStringInterpreter::Show(std::wstring_view value) {
    if (value != L"selection")
        FailOnItem();
    ShowMap().ZoomToSelection(0, 0);
}

void CommandStringInterpreter::Zoom(std::wstring_view value) {
    if (value != L"selection")
        FailOnItem();
    ShowMap().ZoomToSelection(kZoomScaleFrom, kZoomScaleTo);
}

void CommandStringInterpreter::Select(std::wstring_view value) {
    if (!value.empty() && value != L"only" && value != L"show" && value != L"zoom")
        FailOnItem();

    MapView& map = ShowMap();
    map.BeginSelectionBatch();
    for (const Variant& result : m_results)
        if (const auto feature = QueryAs<IVeskCOMFeatureInternal>(result.punkVal))
            map.SelectFeature(feature->GetLayerId(), feature->GetObjectId());

    if (value == L"zoom")
        map.EndSelectionBatchAndZoom(kZoomScaleFrom, kZoomScaleTo);
    else if (value == L"show")
        map.EndSelectionBatchAndZoom(0, 0);
    else
        map.EndSelectionBatch();
    SetFocus(map.Handle());
}

void CommandStringInterpreter::Clear(std::wstring_view value) {
    if (!value.empty())
        FailOnItem();
    m_results.clear();
}

void CommandStringInterpreter::AddAdvertisers(std::wstring_view value) {
    VeskMainSearchRibbonGroup* group = m_context.GetMainSearchGroup();
    if (!value.empty() || !group)
        FailOnItem();
    group->AddAdvertisers();
}
