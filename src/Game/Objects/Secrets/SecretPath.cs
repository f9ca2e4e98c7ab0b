using Rollendra.Game.Blocks;
using Rollendra.Game.Editor;
using Rollendra.Game.Race;

namespace Rollendra.Game.Objects;

/// <summary>What a secret path unlocks. Levels store these names, so don't rename the members.</summary>
public enum SecretType { Level, Skin }

/// <summary>A hidden trail of steps to a prize. The steps show when a ball is near. Without a prize to win, the trail is removed.</summary>
public sealed class SecretPath : Component
{
    private const int StepLength = 2;

    /// <summary>Distance from the center of the last step to the center of the end piece.</summary>
    private const float EndDistance = 3;

    /// <summary>A ball that touches one step makes all of them solid, so a longer trail would make the game stutter.</summary>
    private const int MaxSteps = 1000;

    /// <summary>The templates of a step and of the end.</summary>
    public string pathBlock = "";
    public string pathEnd = "";
    public Transform container = null!;

    [Stored] private BezierCurve path = new([new BezierPoint(Vector3.Zero), new BezierPoint(Vector3.Forward)]);
    [Stored] private SecretType type;
    [Stored] private Options id = new(null, null, allowOff: false, allowMultiple: false);

    /// <summary>Only the curve's points are used: the trail is level, and runs from point to point along the x or z axis.</summary>
    [BuilderField]
    public BezierCurve Path
    {
        get => path;
        set
        {
            path = value;
            Rebuild();
        }
    }

    [BuilderField]
    public SecretType Type
    {
        get => type;
        set
        {
            type = value;
            UpdateId();
            Inspection.Refresh(SceneObject);
        }
    }

    /// <summary>The level or skin that the path unlocks.</summary>
    [BuilderField]
    public Options Id
    {
        get => id;
        set
        {
            id = value;
            if (!IsSkin && Prize != "") id.selectedOptions[0] = Prizes.CurrentLevelName(Prize);

            // Outside a campaign no prize is valid, and an empty prize only means that the path isn't set up yet: neither is an error.
            if (Prizes.Progress is not null && Prize != "" && !IsValid()) throw new ArgumentException($"[{Prize}] is not valid");
        }
    }

    public List<string> ValidLevels => Prizes.LockedLevels;

    public List<string> ValidSkins => GivesSkins ? [.. Prizes.Skins!.Skins.Select(skin => skin.Name)] : [];

    private static bool GivesSkins => LevelSession.Settings.Campaign is { Original: true } && Prizes.Skins is not null;

    private string Prize => id.selectedOptions.FirstOrDefault() ?? "";

    private bool IsSkin => type switch
    {
        SecretType.Level => false,
        SecretType.Skin => true,
        _ => throw new ArgumentOutOfRangeException(nameof(Type), type, null),
    };

    /// <summary>Lets the template set the path without building the trail.</summary>
    internal void Preset(BezierCurve course) => path = course;

    protected override void Awake()
    {
        Rebuild();
        UpdateId();
    }

    /// <summary>
    /// Hides the steps until a ball is near, or removes the trail if there is nothing to win. Doesn't run in the editor, where authors have
    /// to see the steps.
    /// </summary>
    protected override void Start()
    {
        var canWinPrize = IsValidThisPlay();
        if (canWinPrize)
        {
            // Setup hides the steps.
            GetComponent<SecretPathBlockManager>()!.Setup(container.GetComponentsInChildren<SecretPathBlock>(includeInactive: true));
            return;
        }

        SceneObject.Active = false;
        DestroyLater(SceneObject);
    }

    public void UpdateId() => id.options = [.. IsSkin ? ValidSkins : ValidLevels];

    /// <summary>Whether the path's prize exists and can be unlocked.</summary>
    public bool IsValid()
    {
        if (IsSkin) return GivesSkins && Prizes.Skins!.Exists(Prize);
        return Prizes.Progress?.GetLevel(Prize)?.Level is { Locked: true };
    }

    /// <summary>Whether the player can still win the prize.</summary>
    public bool IsValidThisPlay()
    {
        if (!IsValid()) return false;
        var isWon = IsSkin ? Prizes.Skins!.HasSkin(Prize) : Prizes.Progress!.GetUnlocked(Prize);
        return !isWon;
    }

    public void Unlock()
    {
        if (IsSkin) Prizes.Skins!.UnlockSkin(Prize);
        else Prizes.SetUnlocked(Prize, true);
        Prizes.Announce(type.ToString(), Prize.ToTitleCase());
    }

    public static List<Vector3> GetPathPoints(BezierCurve curve)
    {
        var drawn = curve.Points;
        var points = new List<Vector3>(drawn.Length);
        for (var i = 0; i < drawn.Length; i++)
            points.Add(i == 0 ? drawn[0].Position.SetY(0) : Straighten(drawn[i - 1].Position, drawn[i].Position));
        return points;
    }

    /// <summary>Moves the end of a line so that it runs along the x or z axis only: the one along which it is longer.</summary>
    private static Vector3 Straighten(Vector3 from, Vector3 to)
    {
        var runsAlongX = MathF.Abs(to.x - from.x) > MathF.Abs(to.z - from.z);
        return runsAlongX
            ? new Vector3(MathF.Truncate(to.x), 0, MathF.Truncate(from.z))
            : new Vector3(MathF.Truncate(from.x), 0, MathF.Truncate(to.z));
    }

    private static double CountSteps(Vector3 from, Vector3 to) => Math.Ceiling(Math.Round((to - from).Length) / StepLength);

    /// <summary>Replaces all steps and the end piece by new ones along the path.</summary>
    public void Rebuild()
    {
        container.DestroyChildren(immediate: true);
        var points = GetPathPoints(path);
        var steps = points.Zip(points.Skip(1), CountSteps).Sum();

        // If there are too many steps, the huge cost makes the budget refuse and report them. The number is NaN if a level file contains
        // invalid points, which are refused in the same way.
        var cost = steps <= MaxSteps ? steps : double.MaxValue;
        var isAllowed = LevelBudget.Current.TryReserve(this, BudgetKind.Objects, cost);
        if (isAllowed && points.Count > 1)
        {
            var last = Vector3.Zero;
            for (var i = 0; i + 1 < points.Count; i++) last = LaySteps(points[i], points[i + 1] - points[i]);
            LayEnd(last, (points[^1] - points[^2]).Normalized);
        }

        GetComponent<RendererFragment>()?.Reset();
    }

    /// <summary>Lays steps at equal distances along a line.</summary>
    /// <returns>The position of the last step, or zero (the path's origin) if the line is too short for a step.</returns>
    private Vector3 LaySteps(Vector3 from, Vector3 line)
    {
        var length = (int)MathF.Round(line.Length);
        var last = Vector3.Zero;
        for (var distance = 0; distance < length; distance += StepLength)
        {
            last = from + line * distance / length;
            LayPiece(pathBlock, last);
        }

        return last;
    }

    private void LayEnd(Vector3 last, Vector3 direction)
    {
        var end = LayPiece(pathEnd, last + direction * EndDistance).GetComponentInChildren<SecretPathEnd>(includeInactive: true)!;

        // LookRotation points the z axis along the path, but the front of the end piece is its x axis.
        end.Transform.LocalRotation = Quaternion.LookRotation(direction, Vector3.Up) * Quaternion.AngleAxis(-90, Vector3.Up);
        end.OnEnter += Unlock;
    }

    private SceneObject LayPiece(string template, Vector3 position)
    {
        var piece = TemplateRegistry.Create(template, container);
        piece.Transform.LocalPosition = position;

        // SecretPathBlockManager enables the steps when the level starts.
        piece.GetComponent<SecretPathBlock>()!.Enabled = false;

        // In the level editor, the secret path itself is disabled. Its pieces have to be frozen there, too.
        if (!Enabled) EditorBehaviour.Freeze(piece);
        return piece;
    }
}
