#pragma once

#include "plugins/layers/api/JQLayers.h"
#include "plugins/layers/api/JQShapeStyles.h"
#include "plugins/layers/document/TUIObject.h"

#include <map>
#include <tuple>

namespace LumoLayer {

/// Its objects are the shapes of one layer of the map.
class TUIFolder : public TUIObject, public TFolderValues {
public:
    TUIFolder(TUIDocument& document, TUIKind kind = TUIKind::Folder);
    ~TUIFolder() override;

    int ChildCount() const { return static_cast<int>(FChildren.size()); }
    TUIObject& Child(int index) const { return *FChildren[index]; }

    /// A new object at the end, which isn't on the map yet.
    template <class Kind>
    Kind& Make() {
        auto made = std::make_unique<Kind>(FDocument);
        Kind& child = *made;
        Append(std::move(made));
        return child;
    }

    /// Puts an object here that was taken out of a folder, and shows it on the map.
    virtual void AddChild(std::unique_ptr<TUIObject> object);
    /// The same in front of a child. Null comes back, or the object when `before` is no child.
    virtual std::unique_ptr<TUIObject> InsertChild(std::unique_ptr<TUIObject> object, TUIObject& before);
    /// Takes it off the map. Null when it is no child.
    virtual std::unique_ptr<TUIObject> RemoveChild(TUIObject& child);
    /// Destroys the children.
    void Clear();
    void DestroyChildren(int first, int last);
    /// Takes over the other folder's, none of which is on the map yet.
    void TakeChildren(TUIFolder& from);

    /// What the feature stands for: nothing, an object, or several.
    void CreateChildFromKML(TKMLDocument* document, TKMLParser& parser, bool readOnly, TKMLGeometry* geometry,
                            TKMLFeature& feature);

    void LoadFromKML(TKMLDocument* document, TKMLParser& parser, bool readOnly, TKMLGeometry* geometry,
                     TKMLFeature& feature) override;
    void SaveStyle(TKMLDocument& document, TKMLParser& parser) override;
    void SaveToKML(TKMLContainer& container, TKMLParser& parser) override;
    bool InheritsStyle() const override;
    void EndSave() override;
    /// The layer's tag, and its switch in the legend.
    void SaveLayer(TKMLContainer& container) const;

    bool TakeWebPictures(const FindWebPicture& find) override;

    /// Around the visible children.
    TMapRectRec GetExtent() const override;
    /// Whether a child is visible, and the legend shows the layer.
    bool GetVisible() override;

    void ResetPresentation() override;
    void UpdatePresentation() override;
    void ResetAll() override;
    void UpdateAll() override;

    /// Null until the folder is on the map.
    const ComPtr<TJQStdShapeLayer>& Layer() const { return FLayer; }
    // What the map draws for a look. All objects of the folder that look so share it, and it never changes.
    const std::shared_ptr<TJQShapeStylePoint>& MarkerOf(const TIconLook& look);
    const ComPtr<VeskCore::ITextSymbol>& LabelSymbolOf(const TLabelLook& look);

protected:
    /// Before each drawing.
    virtual void ApplyTimeFilter();

    void Append(std::unique_ptr<TUIObject> object);
    /// RemoveChild for what isn't the user's doing.
    std::unique_ptr<TUIObject> TakeOut(TUIObject& child);
    std::vector<std::unique_ptr<TUIObject>>::iterator Find(const TUIObject& child);

    void InheritLook(const TFolderLook& look) override;
    void LoadLook(const TKMLStyle& style, TKMLParser& parser) override;
    void SaveLook(TKMLStyle& style, TKMLParser& parser) const override;
    /// All but the feature's name and style.
    void SaveContent(TKMLContainer& container, TKMLParser& parser);
    void LoadLayer(const TKMLContainer& container);

    ComPtr<TJQStdShapeLayer> FLayer;
    std::vector<std::unique_ptr<TUIObject>> FChildren;

    // From the file, until the layer is made.
    std::wstring FSavedLayerTag;
    LONG FSavedLayerNumber = 0;
    bool FSavedLayerVisible = true;

private:
    void Show(TUIObject& child);
    void MakeLayer();
    void ForgetLooks();

    // Since the folder was last shown
    std::map<std::tuple<TPicture, double, double>, std::shared_ptr<TJQShapeStylePoint>> FMarkers;
    std::map<TLabelLook, ComPtr<VeskCore::ITextSymbol>> FLabelSymbols;
};

} // namespace LumoLayer
