// @Name lift
// @Description Goes up to {height} metres and down again.
// @Property float height
// @Property Transform cabin
const { Vector3 } = require("engine");

module.exports = class {
    start() { this.time = 0; }
    update(seconds) {
        this.time += seconds;
        this.cabin.localPosition = new Vector3(0, this.height * Math.abs(Math.sin(this.time)), 0);
    }
};
