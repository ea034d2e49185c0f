#include "plugins/layers/document/TUIDocument.h"
#include "plugins/layers/kml/TextValues.h"
namespace LumoLayer {
#define A TKMLDocument* document, TKMLParser& parser, bool readOnly, TKMLGeometry* geometry, TKMLFeature& feature
void TUIObject::LoadFromKML(A) { (void)geometry; LoadCommonValues(document, parser, readOnly, feature); }
void TUIObject::LoadCommonValues(TKMLDocument*, TKMLParser&, bool readOnly, TKMLFeature& feature) {
    FName = feature.name; FDescription = feature.description; FReadOnly = readOnly;
    if (auto* span = dynamic_cast<TKMLTimeSpan*>(feature.time.get())) { FHasTimeSpan = true; FBegin = KMLTextToFloat(span->begin); FEnd = KMLTextToFloat(span->end); }
}
void TUIFolder::LoadFromKML(A) {
    TUIObject::LoadFromKML(document, parser, readOnly, geometry, feature);
    for (auto& f : dynamic_cast<TKMLContainer&>(feature).features) CreateChildFromKML(document, parser, readOnly, nullptr, *f);
}
void TUIFolder::SaveToKML(TKMLContainer& c, TKMLParser& p) {
    auto& f = c.AddFolder(); f.name = FName; FFeature = &f; f.styleUrl = L"#" + FStyle->Id;
    for (auto& x : FChildren) if (!x->FReadOnly) x->SaveToKML(f, p);
}
void TUIFolder::SaveStyle(TKMLDocument& d, TKMLParser& p) {
    FStyle = &d.AddStyle(); FStyle->Id = FName + L"_Style_" + std::to_wstring(FDocument.FStyleCounter++);
    for (auto& x : FChildren) x->SaveStyle(d, p);
}
void TUIGroup::LoadFromKML(A) { TUIFolder::LoadFromKML(document, parser, readOnly, geometry, feature); FSource = dynamic_cast<TKMLContainer&>(feature).GetRefresh().GetLink().href; }
void TUIGroup::SaveToKML(TKMLContainer& c, TKMLParser& p) { TUIFolder::SaveToKML(c, p); dynamic_cast<TKMLContainer*>(FFeature)->GetRefresh().GetLink().href = FSource; }
void TUIMapObject::LoadFromKML(A) { TUIObject::LoadFromKML(document, parser, readOnly, geometry, feature);
    auto* g = dynamic_cast<TKMLPoint*>(geometry ? geometry : dynamic_cast<TKMLPlaceMark&>(feature).geometry.get());
    for (auto& t : g->GetCoordinates().tuples) FPoints.push_back({KMLTextToFloat(t.longitude), KMLTextToFloat(t.latitude)}); }
void TUIMapObject::SaveToKML(TKMLContainer& c, TKMLParser&) { auto& m = c.AddPlacemark(); m.name = FName; FFeature = &m; }
#undef A
#define A TKMLDocument* d, TKMLParser& p, bool r, TKMLGeometry* g, TKMLFeature& f
void TUIPoint::LoadFromKML(A) { TUIMapObject::LoadFromKML(d,p,r,g,f); }
void TUILine::LoadFromKML(A) { TUIMapObject::LoadFromKML(d,p,r,g,f); }
void TUIPolygon::LoadFromKML(A) { TUIMapObject::LoadFromKML(d,p,r,g,f); }
void TUIPoint::SaveToKML(TKMLContainer& c, TKMLParser& p) { TUIMapObject::SaveToKML(c,p); auto& g = dynamic_cast<TKMLPlaceMark*>(FFeature)->MakePoint(); for (auto& q : FPoints) g.GetCoordinates().tuples.push_back({FloatToKMLText(q.X), FloatToKMLText(q.Y), L""}); }
void TUILine::SaveToKML(TKMLContainer& c, TKMLParser& p) { TUIMapObject::SaveToKML(c,p); auto& g = dynamic_cast<TKMLPlaceMark*>(FFeature)->MakeLineString(); for (auto& q : FPoints) g.GetCoordinates().tuples.push_back({FloatToKMLText(q.X), FloatToKMLText(q.Y), L""}); }
void TUIPolygon::SaveToKML(TKMLContainer& c, TKMLParser& p) { TUIMapObject::SaveToKML(c,p); auto& g = dynamic_cast<TKMLPlaceMark*>(FFeature)->MakePolygon(); for (auto& q : FPoints) g.GetCoordinates().tuples.push_back({FloatToKMLText(q.X), FloatToKMLText(q.Y), L""}); }
void TUIPoint::SaveStyle(TKMLDocument&, TKMLParser&) {}
void TUILine::SaveStyle(TKMLDocument&, TKMLParser&) {}
void TUIPolygon::SaveStyle(TKMLDocument&, TKMLParser&) {}
void TUIMapObject::SetPositionFromMap(const TMapPointRec& point) { FPoints = {point}; }
}
