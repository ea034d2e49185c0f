#pragma once

#include "api/idl/CommandLine.h"
#include "platform/objects/Variant.h"

#include <vector>

class BaseViewThreadContext;
class MapView;

/// Drives a view by a command line, whose arguments are all texts:
///
///     !find:map_building [CITY] STREET NUMBER    adds the building to the results
///     !select[:only | :show | :zoom]             selects the results on the map, and brings them into view
///     !show:selection, !zoom:selection           bring the selection into view
///     !clear                                     empties the results
///     !AAFC                                      adds the toggle "Рекламодатели" to the main search
class CommandStringInterpreter {
public:
    /// The results: nothing, one row, or an array of them. At a bad argument it tells the user, and throws.
    static Variant Run(BaseViewThreadContext& context, VeskCore::ICommandLine& commandLine);

private:
    CommandStringInterpreter(BaseViewThreadContext& context, VeskCore::ICommandLine& commandLine);

    void RunCommand();
    std::wstring ReadText(LONG position) const;
    std::vector<std::wstring> TakeParameters();
    Variant PackResults() const;
    [[noreturn]] void FailOnItem() const;
    /// In place of the print preview, if it can.
    MapView& ShowMap();

    void Find(std::wstring_view value);
    void Show(std::wstring_view value);
    void Zoom(std::wstring_view value);
    void Select(std::wstring_view value);
    void Clear(std::wstring_view value);
    void AddAdvertisers(std::wstring_view value);

    BaseViewThreadContext& m_context;
    VeskCore::ICommandLine& m_commandLine;
    const LONG m_count;
    LONG m_position = 0;
    LONG m_currentPosition = 0;
    std::wstring m_currentItem;
    std::vector<Variant> m_results;
};
