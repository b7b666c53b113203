// @Name lift
// @Description Goes up to {height} metres and down again.
// @Property float height
// @Property Transform cabin
const { Vector3 } = require("engine");

module.exports = class {
    start() {
        this.time = 0;
        this.ground = this.cabin.localPosition.y;
    }
    update(seconds) {
        this.time += seconds;
        const height = this.height * Math.abs(Math.sin(this.time));
        this.cabin.localPosition = new Vector3(0, this.ground + height, 0);
    }
};
