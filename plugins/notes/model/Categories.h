#pragma once

#include "api/idl/BaseView.h"
#include "api/idl/Rasters.h"
#include "platform/drawing/ImageList.h"

#include <string>
#include <vector>

class TiXmlElement;

namespace LumoNotes {

/// The categories' pictures in one size, for the host's cards and menus.
class CategoryImageSet {
public:
    /// Takes the resources of type "PNG" from this number on, a picture for each category. Those after one that fails
    /// are missing. A print takes the finer ones of type "PAPER", where there are any.
    void LoadRasters(int firstResource, VeskCore::IBaseViewThread* view);

    /// Null when there is none.
    ComPtr<VeskCore::IRaster> GetRaster(int category) const;
    /// They are named by the categories' tags.
    const ComPtr<VeskCore::IRasterSet>& GetRasterSet() const { return m_rasters; }
    /// A link to the category's tag around the picture; empty for an unknown category.
    static std::wstring MakeImageHtml(int category);

private:
    ComPtr<VeskCore::IRasterSet> m_rasters;
};

/// The categories for lists that show each with its picture.
class ISearchAndImageManager {
public:
    virtual int Count() const = 0;
    virtual std::wstring Name(int category) const = 0;
    virtual std::wstring Tag(int category) const = 0;
    /// Stays the owner's.
    virtual HIMAGELIST GetImageList() const = 0;

protected:
    ~ISearchAndImageManager() = default;
};

/// The categories for menus.
class IMenuInformer {
public:
    virtual const CategoryImageSet& GetMenuImages() const = 0;
    virtual int Count() const = 0;
    virtual std::wstring Name(int category) const = 0;

protected:
    ~IMenuInformer() = default;
};

/// The seven colours, whose names the user can change. Each has a tag that names it in cards and searches.
class Categories final : public ISearchAndImageManager, public IMenuInformer {
public:
    static constexpr int kCount = 7;

    Categories();
    /// A copy has the names, but no pictures.
    Categories(const Categories& other) : m_names(other.m_names) {}
    Categories& operator=(const Categories&) = delete;
    ~Categories();

    /// Pictures that fail to load are missing.
    void LoadImages(VeskCore::IBaseViewThread* view);

    int Count() const override { return kCount; }
    /// Empty for an unknown category.
    std::wstring Name(int category) const override;
    std::wstring Tag(int category) const override;
    HIMAGELIST GetImageList() const override { return m_imageList; }
    const CategoryImageSet& GetMenuImages() const override { return m_menuImages; }
    const CategoryImageSet& GetCardImageSet() const { return m_cardImages; }

    /// -1 for a tag that is too short. Only the length of its beginning counts.
    static int IndexOfTag(const std::wstring& tag);
    static bool IsCategoryTag(const std::wstring& tag);
    std::wstring NameOfTag(const std::wstring& tag) const { return Name(IndexOfTag(tag)); }

    /// Whether that changed it.
    bool SetName(int category, const std::wstring& name);

    /// Appends the names to the element, and takes them from there. Any number of them but seven gives the first names.
    void Save(TiXmlElement& parent) const;
    /// Whether that changed any.
    bool Load(const TiXmlElement& parent);
    /// Takes the names that differ between two states of a file, unless they have been changed here too.
    void TakeUpChanges(const Categories& former, const Categories& present);

private:
    std::vector<std::wstring> m_names;
    CategoryImageSet m_cardImages, m_menuImages;
    HIMAGELIST m_imageList = nullptr;
};

} // namespace LumoNotes
