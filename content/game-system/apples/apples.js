// @Name apples
// @Description Who is under an apple first has it. {apples} fall in a round.
// @Property int apples
// @Property Transform tree
// @Property Text score
// @Property Button left
// @Property Button right
// @Property Button again
const { Resources, Room, SceneObject, Vector3, Vector4 } = require("engine");

const lanes = [-1.6, -0.8, 0, 0.8, 1.6];
const height = 4.2, rim = 0.6;  // metres
const pause = 1.4, fall = 2.4, soon = 3;  // seconds
const colors = [new Vector4(1, 0.5, 0.4, 1), new Vector4(0.6, 0.55, 1, 1), new Vector4(0.4, 0.8, 0.6, 1)];

// All in `Room.state` may come from strangers, of any kind.
const laneOf = said => Number.isInteger(said) && said >= 0 && said < lanes.length ? said : 2;

module.exports = class {
    start() {
        this.lane = 2;
        this.round = this.rounds = 0;
        this.baskets = new Map();
        this.left.OnClick(() => this.move(-1));
        this.right.OnClick(() => this.move(1));
        this.again.OnClick(() => this.begin());
        Room.Send("lane", this.lane);
    }

    move(way) {
        this.lane = Math.min(Math.max(this.lane + way, 0), lanes.length - 1);
        Room.Send("lane", this.lane);
    }

    // Rounds have numbers, and begin when the first player says so: after the one before has ended, and hardly later than
    // now. Whoever says anything else has wasted a number. The last round that counts is played.
    findRound() {
        const said = number => Room.state.Get("round " + number);
        // The room has begun anew.
        if (this.rounds > 0 && said(this.rounds) !== this.last) this.round = this.rounds = 0;
        for (let most = 100; most > 0 && said(this.rounds + 1) !== undefined; most--) {
            this.last = said(++this.rounds);
            const earliest = this.round > 0 ? this.began + this.length() : 0;
            if (typeof this.last !== "number" || !(this.last >= earliest && this.last <= Room.time + soon)) continue;
            this.round = this.rounds;
            this.began = this.last;
        }
        if (this.round === 0) this.begin();
    }
    length() { return this.apples * pause + fall; }
    begin() { Room.Claim("round " + (this.rounds + 1), Room.time + 1); }

    update() {
        this.findRound();
        const round = this.round, time = round > 0 ? Room.time - this.began : -1;
        this.letFall(round, time);
        const players = this.showPlayers();
        const points = this.points(round);
        this.score.text = players.map(player =>
            (player.Get("name") || "You") + "  " + (points.get(player.Get("number")) ?? 0)).join("\n");
        this.again.object.object.active = time > this.length();
    }

    // Everybody sees the same apples: they depend on the time alone. A few things play all of them.
    letFall(round, time) {
        for (let i = 0; i < this.tree.childCount; i++) {
            const last = Math.floor(time / pause);
            const apple = last - (last - i + this.tree.childCount) % this.tree.childCount;
            const share = (time - apple * pause) / fall;
            const field = "apple " + round + "." + apple;
            const thing = this.tree.GetChild(i);
            const falls = apple >= 0 && apple < this.apples && share < 1 && Room.state.Get(field) === undefined;
            thing.object.active = falls;
            if (!falls) continue;
            const lane = (apple * 2 + Math.floor(apple / lanes.length) * 3 + round) % lanes.length;
            const y = height * (1 - share * share);
            thing.localPosition = new Vector3(lanes[lane], y, 0);
            if (lane === this.lane && y < rim) Room.Claim(field, Room.me);
        }
    }

    // By players' numbers.
    points(round) {
        const points = new Map();
        for (let i = 0; i < this.apples; i++) {
            const owner = Room.state.Get("apple " + round + "." + i);
            points.set(owner, (points.get(owner) ?? 0) + 1);
        }
        return points;
    }

    showPlayers() {
        const all = Room.state.Get("players"), here = [];
        for (let place = 0; place < all.count; place++) {
            const player = all.Get(place);
            if (!player?.Get("here")) continue;
            here.push(player);
            const number = player.Get("number"), isMe = number === Room.me;
            if (!this.baskets.has(number)) this.baskets.set(number, this.makeBasket(number));
            const lane = isMe ? this.lane : laneOf(player.Get("lane"));
            this.baskets.get(number).localPosition = new Vector3(lanes[lane], 0, isMe ? 0 : 0.5);
        }
        for (const [number, basket] of this.baskets) {
            basket.object.active = here.some(player => player.Get("number") === number);
        }
        return here;
    }
    makeBasket(number) {
        const basket = SceneObject.Instantiate(Resources.Load("Basket", "Template"), this.object);
        for (let i = 0; i < basket.childCount; i++) {
            basket.GetChild(i).object.GetComponent("Model").material.color = colors[number % colors.length];
        }
        return basket;
    }
};
