using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Race;

namespace Rollendra.Game.Procedural;

/// <summary>A sheet of cloth, held at some of its edges, that the wind moves and marbles may push aside.</summary>
public sealed class Cloth : RebuiltPiece
{
    /// <summary>Along x and z.</summary>
    [BuilderField][field: Stored] public Vector2 Size { get; set => Change(ref field, value); } = new(2, 2);

    [BuilderField][field: Stored] public Vector2 Segments { get; set => Change(ref field, value); } = new(4, 4);

    [BuilderField][field: Stored] public Vector2 UvScale { get; set => Change(ref field, value); } = new(0.5f, 0.5f);

    /// <summary>The steady wind.</summary>
    [BuilderField][field: Stored] public Vector3 ExternalForce { get; set => Change(ref field, value); } = new(20, 0, 20);

    /// <summary>The gusts.</summary>
    [BuilderField][field: Stored] public Vector3 RandomForce { get; set => Change(ref field, value); } = new(10, 0, 10);

    /// <summary>The edges that are held.</summary>
    [BuilderField]
    [field: Stored]
    public Options Constrains { get; set => Change(ref field, value); } =
        Choices.Create(["Top", "Right", "Left", "Bottom"]);

    /// <summary>Whether marbles push the cloth; decided when the level starts.</summary>
    [BuilderField][field: Stored] public bool Collisions { get; set; }

    protected override void Awake() => Build();

    /// <summary>Lets the players' marbles push the cloth, if the author wants that.</summary>
    protected override void Start()
    {
        if (!Collisions || GameManager.Instance is not { } game) return;

        // The marbles don't exist yet: blocks start while the level's music is still loading.
        game.OnLevelLoadedAutoTrigger += _ =>
        {
            game.GameplayManager!.OnPlayersChanged += _ => CollideWithPlayers(game.GameplayManager);
        };
    }

    private void CollideWithPlayers(GameplayManager gameplay)
    {
        if (!IsAlive || GetComponent<ClothSheet>() is not { } sheet) return;
        var marbles = gameplay.Players.Select(player => player.GetComponentInChildren<SphereCollider>());
        sheet.Spheres = [.. marbles.OfType<SphereCollider>()];
    }

    /// <summary>Makes the sheet anew and hangs it up by the edges that are held.</summary>
    public override void Build()
    {
        var steps = Steps.LimitClothCells(Segments);
        var (columns, rows) = ((int)steps.x + 1, (int)steps.y + 1);
        if (!LevelBudget.Current.TryChangeReservation(this, BudgetKind.SimulatedPoints, columns * rows)) return;
        var mesh = ProceduralBase.GenerateGrid(
            Corner, columns, rows, smoothW: true, smoothH: true, wrapW: false, wrapH: false, clockWise: true, adjustNormals: true);
        var sheet = SceneObject.GetOrAddComponent<ClothSheet>();
        sheet.ExternalAcceleration = ExternalForce;
        sheet.RandomAcceleration = RandomForce;

        // The grid's points are stored column by column. Those that are held can't move away from their places at all.
        var maxDistances = Enumerable.Range(0, columns * rows)
            .Select(point => IsHeld(point / rows, point % rows, columns, rows) ? 0 : float.MaxValue);
        sheet.Hang(mesh, [.. maxDistances]);

        VertexResult Corner(int x, int y)
        {
            var position = Size * new Vector2(x, y) / steps;
            return new VertexResult(position.ToXZ(), position * UvScale, Vector3.Up);
        }
    }

    private bool IsHeld(int x, int y, int columns, int rows) =>
        (y == rows - 1 && Constrains.HasOption("Top"))
        || (x == columns - 1 && Constrains.HasOption("Right"))
        || (x == 0 && Constrains.HasOption("Left"))
        || (y == 0 && Constrains.HasOption("Bottom"));
}
