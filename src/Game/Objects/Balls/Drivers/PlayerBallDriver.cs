using Rollendra.Game.Data;

namespace Rollendra.Game.Objects;

/// <summary>Drives a ball with the handling that is chosen in the settings. A change takes effect at once.</summary>
public sealed class PlayerBallDriver : Component, IBallDriver
{
    public BallVelocityDriver velocityDriver = null!;
    public BallTorqueDriver torqueDriver = null!;

    public void OnDriverUpdate(Vector3 direction, Vector3 gravity, bool grounded)
    {
        var realistic = Context.Settings?.RealisticHandling ?? false;
        torqueDriver.Enabled = realistic;
        velocityDriver.Enabled = !realistic;
        IBallDriver driver = realistic ? torqueDriver : velocityDriver;
        driver.OnDriverUpdate(direction, gravity, grounded);
    }
}
