using Rollendra.Engine.Graphics;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Race;

/// <summary>One camera for everybody: it keeps all its balls in view.</summary>
public sealed class SeeAllCamera : Component
{
    private float currentRadius;
    private Vector3 currentMiddle;

    public Camera Camera { get; set; } = null!;

    /// <summary>The balls to keep in view.</summary>
    public List<GameEntity> Targets { get; set; } = [];

    /// <summary>The balls to frame instead while <see cref="Focus"/> is on.</summary>
    public List<GameEntity> Focused { get; set; } = [];
    public bool Focus { get; set; }

    /// <summary>How far a transition to the focused balls or back has come, from 0 to 1. It doesn't change the view by itself.</summary>
    public float FocusLerp { get; set; }

    /// <summary>How fast the view follows the balls, per second. At 0 it follows without any delay.</summary>
    public float RadiusLerp { get; set; }
    public float MinDistance { get; set; } = 1;
    public float MaxDistance { get; set; } = float.MaxValue;

    /// <summary>Room round the outermost ball.</summary>
    public float BufferDistance { get; set; } = 1;
    public float FogLength { get; set; } = 1;
    public Vector3 LookDirection { get; set; }

    /// <summary>Shifts the view, so that panels on a part of the screen don't cover the balls.</summary>
    public Vector3 Offset { get; set; }

    /// <summary>The size of an orthographic view per unit of the distances above. Moving the camera back doesn't widen that view.</summary>
    public float Scale { get; set; } = 1;

    protected override void Update() => Frame(snap: false);

    /// <summary>Frames the balls at once.</summary>
    public void Snap() => Frame(snap: true);

    /// <summary>Shows a sphere that holds all balls. The view follows it with a delay, unless it has to snap.</summary>
    private void Frame(bool snap)
    {
        var balls = Focus ? Focused : Targets;
        var livingBalls = balls.FindAll(ball => ball != null && ball.Alive);

        // If all balls are dead when the view begins, it frames the dead ones, because it has no earlier position to keep.
        if (snap && livingBalls.Count == 0) livingBalls = balls.FindAll(ball => ball != null);
        if (livingBalls.Count == 0) return;

        var middle = livingBalls.Aggregate(Vector3.Zero, (sum, ball) => sum + ball.Transform.Position) / livingBalls.Count;
        var farthest = livingBalls.Max(ball => Vector3.Distance(ball.Transform.Position, middle));

        // An orthographic view reaches the radius times Scale up and down, but less far to the sides in an upright window.
        if (Camera.Orthographic) farthest /= Scale * MathF.Min(Camera.Aspect, 1);
        var radius = Math.Clamp(farthest + BufferDistance, MinDistance, MaxDistance);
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

    /// <summary>Moves the camera back until it shows a whole sphere, and lets the fog begin there.</summary>
    private void Place(float radius, Vector3 middle)
    {
        var distance = Camera.GetFillCameraViewDistance(radius);
        Atmosphere.FogStart = distance;
        Atmosphere.FogEnd = distance + FogLength;
        if (Camera.Orthographic) Camera.OrthographicSize = radius * Scale;
        middle += Offset * Scale;
        Camera.Transform.Position = middle - LookDirection.Normalized * distance;
        Camera.Transform.LookAt(middle);
        if (Camera.GetComponent<CameraShaker>() is not { } shaker) return;
        shaker.RestPosition = Camera.Transform.Position;
        shaker.RestEulerAngles = Camera.Transform.EulerAngles;
    }
}
