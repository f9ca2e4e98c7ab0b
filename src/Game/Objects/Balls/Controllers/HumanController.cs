using Rollendra.Game.Input;

namespace Rollendra.Game.Objects;

/// <summary>Steers a ball by its player's input, relative to the player's camera.</summary>
public sealed class HumanController : Controller
{
    private Gravity gravity = null!;
    private GameEntity entity = null!;

    [NotStored] public InputManager Input = null!;

    protected override void Awake()
    {
        base.Awake();
        gravity = GetComponent<Gravity>()!;
        entity = GetComponent<GameEntity>()!;
    }

    protected override void Update() => ball.Direction = ToWorldDirection(Input.GetInput(entity.Owner.Slot));

    /// <summary>Converts the input of a stick or the keys to a direction in world space.</summary>
    public Vector3 ToWorldDirection(Vector2 input)
    {
        var direction = OnSurface(input, gravity.Direction);
        return entity.Camera != null ? Quaternion.Euler(0, entity.Camera!.Transform.EulerAngles.y, 0) * direction : direction;
    }

    /// <summary>If gravity pulls left or forward, the ball rolls on a wall, and "up" on the stick means up that wall.</summary>
    private static Vector3 OnSurface(Vector2 input, Vector3 gravity)
    {
        if (gravity == Vector3.Left) return new Vector3(0, input.y, input.x);
        if (gravity == Vector3.Forward) return new Vector3(input.x, input.y, 0);
        return input.ToXZ();
    }
}
