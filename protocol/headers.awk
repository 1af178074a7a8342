# The build applies these changes to the C++ headers that flatc generates from the schema files.

# Functions that read a field return a Maybe instead of a pointer that may be null.
/^  const .* \*.*\(\) const \{$/ { sub(/const /, "Maybe<"); sub(/ \*/, "> ") }
/verifier\.Verify.*\(\)\)/ { sub(/\(\)\)/, "().get())") }

# Some records have a field named Index. In the template get_field, the template's parameter Index hides this field.
{ sub(/return Index\(\);/, "return this->Index();") }

# Nothing uses the functions whose names end with Direct.
/^inline .*Direct\($/, /^}$/ { next }

# Each record X gets a struct X::Fields, which writes the record. Its members are the parameters of the function CreateX,
# which flatc writes like this:  flatbuffers::Offset<flatbuffers::String> SUID = 0,
/^  struct Traits;$/ { print "  struct Fields;" }
/^inline flatbuffers::Offset<.*> Create/, /\{$/ {
  if ($3 == "=") {
    type = $1
    value = $4
    sub(/^flatbuffers::Offset/, "Value", type)
    sub(/^u?int(8|16)_t/, "int", type)  # so that callers need no casts
    sub(/[,)]$/, "", value)
    members = members "  " type " " $2 " = " value ";\n"
    names = names ", " $2
  } else if (/=/) {
    print "protocol/headers.awk cannot read this parameter: " $0 > "/dev/stderr"
    exit 1
  }
}
/^struct .*::Traits \{$/ {
  table = $2
  sub(/::Traits/, "", table)
  print "struct " table "::Fields {"
  print members "  auto operator()(auto &_fbb) const { return Write<" table ">(_fbb" names "); }"
  print "};\n"
  members = names = ""
}

{ print }
