#include "tools/probe/SchemaPage.h"
#include "tools/probe/Verb.h"

namespace Probe {
namespace {

/// Prints the page of the tables; data/TABLES.md is what it printed last.
void PrintSchema(const Arguments&, std::ostream& out) {
    out << DescribeSchema();
}

const Verb kSchema("schema", "", PrintSchema, Verb::Subject::None);

} // namespace
} // namespace Probe
