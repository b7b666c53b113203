# once.sh MADE INPUT... -- COMMAND...
# Runs the command, unless another build has made it already and no input is newer.
made=$1; shift
isOld=; [ -e "$made" ] || isOld=yes
while [ "$1" != -- ]; do
    [ "$1" -nt "$made" ] && isOld=yes
    shift
done
shift
[ -z "$isOld" ] || exec "$@"
