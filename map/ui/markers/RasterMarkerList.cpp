#include "map/ui/markers/RasterMarkerList.h"

#include <boost/fusion/include/adapt_struct.hpp>
#include <boost/spirit/include/qi.hpp>

BOOST_FUSION_ADAPT_STRUCT(RasterMarkerEntry, threshold, normal, alternate)

RasterMarkerList RasterMarkerList::Parse(std::wstring_view text) {
    namespace qi = boost::spirit::qi;
    using qi::standard_wide::char_;
    using Iterator = std::wstring_view::const_iterator;
    using Skipper = qi::rule<Iterator>;

    const Skipper skipper =
        qi::standard_wide::space | (L"/*" >> *(char_ - L"*/") >> L"*/") | (L"//" >> *(char_ - qi::eol));
    const qi::rule<Iterator, std::wstring()> quoted = L'"' > *(char_ - L'"') > L'"';
    const qi::rule<Iterator, RasterMarkerEntry(), Skipper> entry =
        L'(' > qi::uint_parser<std::uint32_t>() > L',' > quoted > L',' > quoted > L')';

    RasterMarkerList list;
    try {
        Iterator next = text.begin();
        qi::phrase_parse(next, text.end(), *entry, skipper, list.entries);
    } catch (const qi::expectation_failure<Iterator>&) {
        list.entries.clear();
    }
    return list;
}
