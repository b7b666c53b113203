# once.sh MADE INPUT... -- COMMAND...
# Runs the command, unless another build has made it already and no input is newer.
made=$1; shift
isOld=; [ -e "$made" ] || isOld=yes
while [ "$1" != -- ]; do
    [ "$1" -nt "$made" ] && isOld=yes
    shift
done
shift
# As the tests do: a generator with sanitizers would end for what the driver keeps. It runs in the root, too.
export LSAN_OPTIONS=suppressions=tools/build/leaks.txt:print_suppressions=0
[ -z "$isOld" ] || exec "$@"
