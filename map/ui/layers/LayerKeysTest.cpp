#include "map/ui/layers/LayerKeys.h"

#include <gtest/gtest.h>

namespace {

TEST(LayerKeys, TheProgramsTagsAreKnownInAnyCase) {
    const std::tuple<const wchar_t*, bool, bool> cases[] = {
        // of the project, allowed to a plug-in
        {L"Vesk_Map_UMLRHOUS", true, false}, {L"vesk_map_x", true, false}, {L"Vesk_Map_", false, false},
        {L"VESK_Info_x", false, false},      {L"My_Vesk_", false, true},   {L"", false, false},
    };
    for (const auto& [tag, ofProject, allowed] : cases) {
        EXPECT_EQ(IsProjectLayerTag(tag), ofProject) << tag;
        EXPECT_EQ(IsPluginLayerTagAllowed(tag), allowed) << tag;
    }
}

TEST(LayerKeys, APluginsLayerLiesStrictlyBetweenTheBounds) {
    for (const wchar_t* code : {L"1000PluginLayer:0", L"5000Notes:0100", L"8999z:"})
        EXPECT_TRUE(IsPluginLayerPlacement(code)) << code;
    for (const wchar_t* code : {L"1000PluginLayer:", L"9000MapInfoLayer:", L"0100MapVeskLayer:x", L"5000", L""})
        EXPECT_FALSE(IsPluginLayerPlacement(code)) << code;
}

} // namespace
