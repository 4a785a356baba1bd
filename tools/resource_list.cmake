# Writes all files below the folder RESOURCES with their sizes into FILE, which stays untouched when it says so already.
file(GLOB_RECURSE names RELATIVE ${RESOURCES} ${RESOURCES}/*)
list(FILTER names EXCLUDE REGEX "(^|/)[.]|~$")  # what editors leave lying about
foreach(name ${names})
  file(SIZE ${RESOURCES}/${name} size)
  string(APPEND list "{\"${name}\", ${size}},\n")
endforeach()
file(CONFIGURE OUTPUT ${FILE} CONTENT "${list}" @ONLY)
