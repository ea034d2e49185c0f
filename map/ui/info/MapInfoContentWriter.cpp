#include "map/ui/info/MapInfoContentWriter.h"

void MapInfoContentWriter::AppendItem(const std::wstring& html) {
    // The title row ends its own line.
    if (++m_itemCount > 2)
        m_text += L"<br>";
    m_text += m_itemCount == 1 ? m_titleRowOpen + html + m_titleRowClose : html;
}
