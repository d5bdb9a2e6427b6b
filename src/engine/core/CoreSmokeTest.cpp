#include <gtest/gtest.h>
#include "engine/core/Json.h"
struct A { int x=1; double d=2.5; std::vector<int> l{1,2}; OrderedMap<std::string,int> m{{"a",1}}; std::optional<std::vector<int>> o; FIELDS(x,d,l,m,o) };
TEST(Json, Smoke){ auto s=ToJson(A{}); puts(s.c_str()); auto a=FromJson<A>("{\"x\":\"7\",\"m\":{\"q\":3},\"o\":[5]}"); puts(ToJson(a,{2}).c_str()); }
