using Rollendra.Engine.Physics;
using Rollendra.Engine.Tweens;
using Rollendra.Game.Race;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Objects;

/// <summary>Stops a ball that enters it, and lets the ball's player choose a skin.</summary>
public sealed class SkinShop : PreciseTrigger<GameEntity>
{
    private const float ZoomSeconds = 0.75f;
    private const float CloseUpDistance = 2;

    /// <summary>Speed at which the ball moves to the centre of the shop. It slows down at a distance of less than 1.</summary>
    private const float ParkingSpeed = 4;

    private SkinShopUi? skinShopUi;
    private GameEntity? player;
    private Vector3 prevOffset;
    private float prevMinDistance;
    private Tween? zoom;

    private SeeAllCamera? SharedCamera => player?.Camera is { IsAlive: true } camera ? camera.GetComponent<SeeAllCamera>() : null;

    /// <summary>All shops of the scene. Only one can be open at a time, because they use the same camera and keys.</summary>
    private static List<SkinShop> All => SceneManager.FindAll<SkinShop>(includeInactive: true);

    private static GameplayManager? Game => GameManager.Instance?.GameplayManager;

    private bool HasFinished => Game is RaceManager race && race.FinishedBalls.ContainsKey(player!);

    /// <summary>Opens the shop for players. Ignores enemies, the marbles in the main menu's level, and everybody after the race.</summary>
    protected override void OnFirstEnter(GameEntity occupant)
    {
        var isSteeredByPlayer = occupant.Controllable && occupant.GetComponent<HumanController>() is not null;
        if (isSteeredByPlayer && Game is not { IsOver: true }) Open(occupant);
    }

    /// <summary>Holds the ball, moves the camera close to it and shows the skins. Does nothing while another shop is open.</summary>
    public void Open(GameEntity player)
    {
        if (All.Exists(static shop => shop.skinShopUi is not null)) return;
        this.player = player;
        player.Held = true;
        Game?.OnOver += Close;
        if (SharedCamera is { } camera) FocusOn(camera, player);

        skinShopUi = Widgets.View<SkinShopUi>();
        skinShopUi.ShowSkins(player);
        skinShopUi.OnClose += Close;
    }

    private void FocusOn(SeeAllCamera camera, GameEntity ball)
    {
        // If the camera is still on its way back from a shop, finish that first. Otherwise wrong values would be restored later.
        foreach (var shop in All) shop.zoom?.Complete();
        prevOffset = camera.Offset;
        prevMinDistance = camera.MinDistance;

        camera.Focused = [ball];
        camera.Focus = true;
        Zoom(camera, Vector3.Zero, CloseUpDistance, focusModifier: 1, onComplete: null);
    }

    public void Close()
    {
        if (skinShopUi is null) return;
        DestroyLater(skinShopUi.SceneObject);
        skinShopUi = null;
        player!.Held = false;
        Game?.OnOver -= Close;
        if (SharedCamera is { } camera) Zoom(camera, prevOffset, prevMinDistance, focusModifier: 0, () => camera.Focus = false);
    }

    /// <summary>Changes the camera's settings smoothly.</summary>
    /// <param name="targetMaxDistance">New <see cref="SeeAllCamera.MinDistance"/> of the camera.</param>
    /// <param name="focusModifier">New <see cref="SeeAllCamera.FocusLerp"/>: 1 to focus on the shop's ball, 0 for the normal view.</param>
    public void Zoom(SeeAllCamera camera, Vector3 targetOffset, float targetMaxDistance, float focusModifier, Action? onComplete)
    {
        var offset = camera.Offset;
        var distance = camera.MinDistance;
        var focus = camera.FocusLerp;
        zoom?.Kill();
        zoom = Tween.Run(Show, ZoomSeconds).Eased(Ease.InOutQuad).OwnedBy(camera).OnComplete(() => onComplete?.Invoke());

        void Show(float progress)
        {
            camera.Offset = Vector3.Lerp(offset, targetOffset, progress);
            camera.MinDistance = float.Lerp(distance, targetMaxDistance, progress);
            camera.FocusLerp = float.Lerp(focus, focusModifier, progress);
        }
    }

    /// <summary>Moves the ball to the centre of the shop and holds it there. Otherwise, it might roll off the track.</summary>
    protected override void PhysicsStep()
    {
        base.PhysicsStep();
        if (skinShopUi is null || player is not { IsAlive: true } ball) return;
        var body = ball.GetComponent<Rigidbody>()!;
        var toMiddle = (Transform.Position - body.Position).ProjectOnPlane(Transform.Up);
        var rolling = toMiddle.Normalized * MathF.Min(toMiddle.Length, 1) * ParkingSpeed;
        var falling = Transform.Up * Vector3.Dot(body.Velocity, Transform.Up);
        body.Velocity = rolling + falling;
        body.AngularVelocity = Vector3.Cross(Transform.Up, rolling) / ball.GetComponent<Ball>()!.Radius;
    }

    protected override void Update()
    {
        if (skinShopUi is not null && (player is not { IsAlive: true, Alive: true } || HasFinished)) Close();
    }

    /// <summary>Closes the shop when it is hidden, which also releases the ball that it holds.</summary>
    protected override void OnDisable() => Close();
}
