#pragma once

#include "platform/Types.h"

#include <functional>
#include <list>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <string>

namespace jqMap {

class GeoObject;
class GeoRect;
class IJQMapLayer;
class IJQMapProject;

/// Map objects that are drawn in one colour. Keeps copies of up to a few thousand, and of those that it is given; the
/// others are read when they are needed, since a search may select every building of a city.
class SelectionImpl {
public:
    /// The id of an object's top-level layer, and its object id.
    using Key = std::pair<int, std::uint32_t>;
    /// Null where there is no copy.
    using Objects = std::map<Key, std::shared_ptr<const GeoObject>>;

    SelectionImpl(IJQMapProject& project, std::string name);

    const std::string& GetName() const { return m_name; }
    /// The project's selection colour until one is set.
    COLORREF GetColor() const;
    void SetColor(COLORREF colour) { m_colour = colour; }

    /// An object that is there already stays once.
    void AddSelected(std::unique_ptr<GeoObject> object);
    /// Does nothing when the project has no such object.
    void Add(int layerId, std::uint32_t objectId);
    /// Adds them all in one go, quickest in ascending order: objects that are marked by other means as well.
    void AddMarked(int layerId, std::span<const std::uint32_t> objectIds);
    void Remove(int layerId, std::uint32_t objectId);
    void RemoveObjectsOf(int layerId);
    void Clear();

    /// As plug-ins count: an object is one more item each time that this adds it. Items are in the objects' order.
    void AddItem(int layerId, std::uint32_t objectId);
    int GetItemCount() const;
    std::optional<Key> GetItem(int index) const;

    bool Contains(int layerId, std::uint32_t objectId) const;
    int GetCount() const { return static_cast<int>(m_objects.size()); }
    const Objects& GetObjects() const { return m_objects; }
    /// Widens the bounds to hold all objects.
    void AddBounds(GeoRect& bounds) const;
    /// Visits the objects of a top-level layer whose bounds meet the area. Where the layer itself is not drawn, it does
    /// not read every object there only for the sake of those that are marked by other means.
    void VisitIn(IJQMapLayer& layer, const GeoRect& area, bool isLayerDrawn,
                 const std::function<void(const GeoObject&)>& visit) const;

private:
    /// An object among the items, and the number of its first.
    struct ItemPlace {
        Objects::const_iterator object;
        int first;
    };

    struct Reading {
        std::optional<ItemPlace> last;
        std::optional<int> count;
    };

    int CountItemsOf(const Key& key) const;

    IJQMapProject& m_project;
    std::string m_name;
    std::optional<COLORREF> m_colour;
    Objects m_objects;
    /// Whether any object without a copy has no other mark than its colour.
    bool m_needsReading = false;
    /// How many items an object makes beyond its first.
    std::map<Key, int> m_repeats;
    /// For whoever reads the items one after the other. Every change forgets it.
    mutable Reading m_reading;
};

/// A project's selections, of which the first always exists, and the one object that the user has identified. Plug-ins
/// reach that one as a selection too, but it is drawn and counted apart from the others.
/// Wherever a layer id is taken, any layer over the object's table will do: the top-level one or a nested one.
class SelectionSetImpl {
public:
    static constexpr std::uint32_t kAnyObject = 0xFFFFFFFF;

    explicit SelectionSetImpl(IJQMapProject& project);
    ~SelectionSetImpl();

    /// The selection of that name or null; the first one for a null name. "identify" has the identified object.
    SelectionImpl* GetLayerSelection(const char* name);
    SelectionImpl& CreateSet(std::string name);
    const std::list<SelectionImpl>& GetSelections() const { return m_selections; }
    /// The first selection that holds the object, or null.
    const SelectionImpl* FindSelection(int layerId, std::uint32_t objectId) const;

    int GetCount() const;
    bool IsEmpty() const { return GetCount() == 0; }
    /// Unites the bounds of all selected objects into the rectangle; answers whether it is then non-empty.
    bool GetBounds(GeoRect& bounds) const;
    /// Empties every selection; the identified object stays.
    void Clear();
    /// Drops the selected and the identified objects of a top-level layer.
    void ForgetLayer(int layerId);

    bool HasIdentified() const { return GetIdentifiedObject() != nullptr; }
    const GeoObject* GetIdentifiedObject() const;
    void SetIdentified(std::unique_ptr<GeoObject> object);
    void DeleteIdentified();
    /// Whether the identified object is that one, or with kAnyObject any of that layer's table.
    bool IsCurrentObject(int layerId, std::uint32_t objectId) const;

private:
    IJQMapProject& m_project;
    std::list<SelectionImpl> m_selections;
    SelectionImpl m_identified;
};

} // namespace jqMap
