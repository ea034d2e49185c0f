#include "plugins/layers/forms/Resources.h"
#include "plugins/layers/icons/TIconChooseForm.h"

namespace LumoLayer {
namespace {

struct Pictures {
    double hotX;
    double hotY;
    std::vector<const wchar_t*> names;
};

const Pictures kPictures[] = {
    {0, 1, {L"defpin"}},
    {0.5, 1, {L"defnote"}},
    {0.5, 0.5, {L"defsituation4",  L"defsituation1",  L"defsituation20", L"defsituation3",  L"defsituation18",
                L"defsituation7",  L"defsituation19", L"defsituation5",  L"defsituation6",  L"defsituation14",
                L"defsituation2",  L"defsituation15", L"defsituation17", L"defsituation16", L"defsituation21",
                L"defsituation13", L"defsituation10", L"defsituation12", L"defsituation8",  L"defsituation11",
                L"defsituation9"}},
    {0,
     1,
     {L"defflag1", L"defflag2", L"defflag3", L"defflag4", L"defflag5", L"defflag6", L"defflag7", L"defflag8",
      L"defflag9"}},
    {0.5,
     1,
     {L"defnum101", L"defnum102", L"defnum103", L"defnum104", L"defnum105", L"defnum106", L"defnum107", L"defnum108",
      L"defnum109", L"defnum110"}},
    {0.5, 0, {L"defarrow1"}},
    {1, 0.5, {L"defarrow2"}},
    {0.5, 1, {L"defarrow3"}},
    {0, 0.5, {L"defarrow4"}},
    {0.5, 0.5, {L"deffolder", L"defgroup", L"defline", L"defpoly"}}};

} // namespace

const TJQRasterList& TIconChooseForm::rasPicts() {
    static const TJQRasterList pictures = [] {
        TJQRasterList list;
        for (const Pictures& group : kPictures) {
            for (const wchar_t* name : group.names) {
                TJQRaster& raster = list.Items.emplace_back(ResourcePicture(name));
                raster.Tag = std::wstring(name) + L".png";
                raster.HotX = group.hotX;
                raster.HotY = group.hotY;
            }
        }
        return list;
    }();
    return pictures;
}

} // namespace LumoLayer
