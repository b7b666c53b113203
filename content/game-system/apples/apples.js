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
const pause = 1.4, fall = 2.4;  // seconds
const colors = [new Vector4(1, 0.5, 0.4, 1), new Vector4(0.6, 0.55, 1, 1), new Vector4(0.4, 0.8, 0.6, 1)];

module.exports = class {
    start() {
        this.lane = 2;
        this.baskets = new Map();
        this.left.OnClick(() => this.move(-1));
        this.right.OnClick(() => this.move(1));
        this.again.OnClick(() => this.begin());
        Room.Send("lane", this.lane);
        if (this.round() === 0) this.begin();
    }

    move(way) {
        this.lane = Math.min(Math.max(this.lane + way, 0), lanes.length - 1);
        Room.Send("lane", this.lane);
    }

    // Rounds have numbers, and begin when the first player says so.
    round() {
        let last = 0;
        while (Room.state.Get("round " + (last + 1)) !== undefined) last++;
        return last;
    }
    begin() { Room.Claim("round " + (this.round() + 1), Room.time + 1); }

    update() {
        const round = this.round();
        const time = Room.time - (Room.state.Get("round " + round) ?? Infinity);
        this.letFall(round, time);
        const players = this.showPlayers();
        const points = players.map(player => this.points(round, player.Get("number")));
        this.score.text = players.map((player, i) => (player.Get("name") || "You") + "  " + points[i]).join("\n");
        this.again.object.object.active = time > this.apples * pause + fall;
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

    points(round, number) {
        let points = 0;
        for (let i = 0; i < this.apples; i++) {
            if (Room.state.Get("apple " + round + "." + i) === number) points++;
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
            const lane = isMe ? this.lane : player.Get("lane") ?? 2;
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
