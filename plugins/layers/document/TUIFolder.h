#pragma once

#include "plugins/layers/api/JQLayers.h"
#include "plugins/layers/api/JQShapeStyles.h"
#include "plugins/layers/document/TUIObject.h"

#include <map>
#include <span>
#include <tuple>

namespace LumoLayer {

/// A folder's objects. Whoever goes through them and lets others work meanwhile learns from the version that they are
/// no longer the same.
class TChildren {
public:
    using Objects = std::vector<std::unique_ptr<TUIObject>>;
    explicit TChildren(std::uint64_t& version) : m_version(version) {}

    const Objects& operator*() const { return m_objects; }
    const Objects* operator->() const { return &m_objects; }
    Objects& Change() {
        ++m_version;
        return m_objects;
    }

private:
    std::uint64_t& m_version;
    Objects m_objects;
};

/// Its objects are the shapes of one layer of the map.
class TUIFolder : public TUIObject, public TFolderValues {
public:
    TUIFolder(TUIDocument& document, TUIKind kind = TUIKind::Folder);
    ~TUIFolder() override;

    int ChildCount() const { return static_cast<int>(FChildren->size()); }
    TUIObject& Child(int index) const { return *(*FChildren)[index]; }

    /// A new object at the end, which isn't on the map yet.
    template <class Kind>
    Kind& Make() {
        auto made = std::make_unique<Kind>(FDocument);
        Kind& child = *made;
        Append(std::move(made));
        return child;
    }

    /// Puts objects here that were taken out of a folder, in front of a child or at the end, and shows them on the map.
    virtual void InsertChildren(TChildren::Objects objects, const TUIObject* before);
    /// Takes children off the map, and gives them in this order.
    virtual TChildren::Objects RemoveChildren(std::span<TUIObject* const> children);
    void AddChild(std::unique_ptr<TUIObject> object);
    /// Null when it is no child.
    std::unique_ptr<TUIObject> RemoveChild(TUIObject& child);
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
    /// RemoveChildren for what isn't the user's doing.
    TChildren::Objects TakeOut(std::span<TUIObject* const> children);

    void InheritLook(const TFolderLook& look) override;
    void LoadLook(const TKMLStyle& style, TKMLParser& parser) override;
    void SaveLook(TKMLStyle& style, TKMLParser& parser) const override;
    /// All but the feature's name and style.
    void SaveContent(TKMLContainer& container, TKMLParser& parser);
    void LoadLayer(const TKMLContainer& container);

    ComPtr<TJQStdShapeLayer> FLayer;
    TChildren FChildren;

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
