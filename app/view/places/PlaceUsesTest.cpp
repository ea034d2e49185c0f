#include "app/view/places/PlaceUses.h"

#include "data/format/descriptions.h"
#include "search/PlaceKinds.h"
#include "ui/html/archive/ZipArchive.h"
#include "ui/html/archive/ZipArchivePathAdapter.h"

#include <gtest/gtest.h>

namespace {

/// Empty for a table without such objects.
std::string_view LayerOfObjects(std::string_view table) {
    for (const auto& description : VeskData::table_descriptions())
        if (description.name == table)
            for (const auto& column : description.columns)
                if (column.schema.name == "map_oid")
                    return column.map_layer;
    return {};
}

TEST(PlaceUses, EachKindHasAWholeRow) {
    const auto pictures = HtmlUi::GetResourceArchive().GetAdapter(L"Directory/MapObj/", nullptr);
    for (const PlaceKind& kind : PlaceKinds()) {
        SCOPED_TRACE(kind.table);
        const PlaceUse& use = UseOf(kind);
        EXPECT_STRNE(use.criterion, L"");
        EXPECT_NE(use.caption, 0u);
        if (!kind.isPlace)
            continue;
        EXPECT_NE(use.size, 0);
        EXPECT_FALSE(pictures->Read(use.icon).empty()) << "resources/icons/directory.txt lacks its icon";
        const std::string_view layer = LayerOfObjects(kind.table);
        EXPECT_EQ(use.layer, layer.empty() ? use.layer : layer);
    }
}

} // namespace
