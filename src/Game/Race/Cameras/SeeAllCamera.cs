using Rollendra.Engine.Graphics;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Race;

/// <summary>A camera that several players share. It moves so that all their balls stay in view.</summary>
public sealed class SeeAllCamera : Component
{
    private float currentRadius;
    private Vector3 currentMiddle;

    public Camera Camera { get; set; } = null!;

    /// <summary>The balls to keep in view.</summary>
    public List<GameEntity> Targets { get; set; } = [];

    /// <summary>The balls to keep in view instead of <see cref="Targets"/> while <see cref="Focus"/> is set.</summary>
    public List<GameEntity> Focused { get; set; } = [];
    public bool Focus { get; set; }

    /// <summary>Progress of the transition to the focused balls, from 0 to 1. Only stored here for the code that animates it.</summary>
    public float FocusLerp { get; set; }

    /// <summary>Smoothing factor per second: the higher it is, the faster the camera follows. 0 disables smoothing.</summary>
    public float RadiusLerp { get; set; }
    public float MinDistance { get; set; } = 1;
    public float MaxDistance { get; set; } = float.MaxValue;

    /// <summary>Margin around the outermost ball.</summary>
    public float BufferDistance { get; set; } = 1;
    public float FogLength { get; set; } = 1;
    public Vector3 LookDirection { get; set; }

    /// <summary>Shifts the view, for example to keep the balls visible beside a panel.</summary>
    public Vector3 Offset { get; set; }

    /// <summary>
    /// Converts <see cref="MinDistance"/> and the other distances to the size of an orthographic view. 1 for perspective cameras.
    /// </summary>
    public float OrthographicScale { get; set; } = 1;

    protected override void Update() => Frame(snap: false);

    /// <summary>Moves the camera to the balls immediately, without smoothing.</summary>
    public void Snap() => Frame(snap: true);

    /// <summary>Moves the camera so that all living balls are in view.</summary>
    /// <param name="snap">Whether to move immediately instead of smoothly. Focused balls are always followed immediately.</param>
    private void Frame(bool snap)
    {
        var balls = Focus ? Focused : Targets;
        var livingBalls = balls.FindAll(ball => ball != null && ball.Alive);

        // If all balls are dead, the camera stays where it is. Only a snap, which has to show something new, uses the dead balls.
        if (snap && livingBalls.Count == 0) livingBalls = balls.FindAll(ball => ball != null);
        if (livingBalls.Count == 0) return;

        var middle = livingBalls.Aggregate(Vector3.Zero, (sum, ball) => sum + ball.Transform.Position) / livingBalls.Count;
        var farthest = livingBalls.Max(ball => Vector3.Distance(ball.Transform.Position, middle));

        // An orthographic view shows radius * Scale above and below its middle, and less at the sides if the window is higher than wide.
        if (Camera.Orthographic) farthest /= OrthographicScale * MathF.Min(Camera.Aspect, 1);
        var radius = Math.Clamp(farthest + BufferDistance, MinDistance, MaxDistance);

        // A snap also completes the transition to the focused balls.
        if (snap) FocusLerp = 1;
        if (snap || Focus)
        {
            currentRadius = radius;
            currentMiddle = middle;
        }
        else if (RadiusLerp > 0)
        {
            var fraction = Math.Clamp(RadiusLerp * Clock.Delta, 0, 1);
            currentRadius += (radius - currentRadius) * fraction;
            currentMiddle = Vector3.Lerp(currentMiddle, middle, fraction);
            radius = currentRadius;
            middle = currentMiddle;
        }

        Place(radius, middle);
    }

    /// <summary>Moves the camera back until it shows the whole sphere. The fog starts at the distance of the sphere's centre.</summary>
    private void Place(float radius, Vector3 middle)
    {
        var distance = Camera.GetFillCameraViewDistance(radius);
        Atmosphere.FogStart = distance;
        Atmosphere.FogEnd = distance + FogLength;
        if (Camera.Orthographic) Camera.OrthographicSize = radius * OrthographicScale;

        // In an orthographic view, the scale determines how large a unit is on the screen. Scale the offset as well, so that it shifts the
        // balls about as far as in a perspective view.
        middle += Offset * OrthographicScale;
        Camera.Transform.Position = middle - LookDirection.Normalized * distance;
        Camera.Transform.LookAt(middle);
        if (Camera.GetComponent<CameraShaker>() is not { } shaker) return;
        shaker.RestPosition = Camera.Transform.Position;
        shaker.RestEulerAngles = Camera.Transform.EulerAngles;
    }
}
