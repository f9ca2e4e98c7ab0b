using Rollendra.Game.Blocks;
using Rollendra.Game.Editor;
using Rollendra.Game.Race;

namespace Rollendra.Game.Objects;

/// <summary>What a secret path unlocks. The names are stored in levels.</summary>
public enum SecretType { Level, Skin }

/// <summary>An invisible trail of steps to a prize. It doesn't appear if the prize is already won or can't be won.</summary>
public sealed class SecretPath : Component
{
    private const int StepLength = 2;

    /// <summary>From the middle of the last step to the middle of the end piece.</summary>
    private const float EndDistance = 3;

    /// <summary>A ball that touches one step makes all of them solid, so a longer trail would make the game stutter.</summary>
    private const int MostSteps = 1000;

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
            if (!IsSkin && Prize != "") id.selectedOptions[0] = Prizes.PresentName(Prize);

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
    /// Hides the trail, or removes it if there is nothing to win. This doesn't run in the editor, where the author has to see the trail.
    /// </summary>
    protected override void Start()
    {
        if (IsValidThisPlay())
        {
            GetComponent<SecretPathBlockManager>()!.Setup(container.GetComponentsInChildren<SecretPathBlock>(includeInactive: true));
            return;
        }

        SceneObject.Active = false;
        DestroyLater(SceneObject);
    }

    public void UpdateId() => id.options = [.. IsSkin ? ValidSkins : ValidLevels];

    public bool IsValid() =>
        IsSkin ? GivesSkins && Prizes.Skins!.Exists(Prize) : Prizes.Progress?.GetLevel(Prize)?.Level is { Locked: true };

    public bool IsValidThisPlay() => IsValid() && !(IsSkin ? Prizes.Skins!.HasSkin(Prize) : Prizes.Progress!.GetUnlocked(Prize));

    public void Unlock()
    {
        if (IsSkin) Prizes.Skins!.UnlockSkin(Prize);
        else Prizes.SetUnlocked(Prize, true);
        Prizes.Announce(type.ToString(), Prize.ToTitleCase());
    }

    public static List<Vector3> GetPathPoints(BezierCurve curve)
    {
        var drawn = curve.Points.Select(point => point.Position).ToList();
        return [.. drawn.Take(1).Select(first => first.SetY(0)), .. drawn.Zip(drawn.Skip(1), Straighten)];
    }

    private static Vector3 Straighten(Vector3 from, Vector3 to) => MathF.Abs(to.x - from.x) > MathF.Abs(to.z - from.z)
        ? new Vector3(MathF.Truncate(to.x), 0, MathF.Truncate(from.z))
        : new Vector3(MathF.Truncate(from.x), 0, MathF.Truncate(to.z));

    public void Rebuild()
    {
        container.DestroyChildren(immediate: true);
        var points = GetPathPoints(path);
        var steps = points.Zip(points.Skip(1), (from, to) => Math.Ceiling(Math.Round((to - from).Length) / StepLength)).Sum();

        // A trail with too many steps, or with NaN as their number, is refused and reported like one that exceeds the budget.
        if (LevelBudget.Current.TryDraw(this, BudgetKind.Objects, steps <= MostSteps ? steps : double.MaxValue) && points.Count > 1)
        {
            var last = Vector3.Zero;
            for (var i = 0; i + 1 < points.Count; i++) last = LaySteps(points[i], points[i + 1] - points[i]);
            LayEnd(last, (points[^1] - points[^2]).Normalized);
        }

        GetComponent<RendererFragment>()?.Reset();
    }

    /// <returns>The position of the last step, or the origin if the way is too short for a step.</returns>
    private Vector3 LaySteps(Vector3 from, Vector3 way)
    {
        var length = (int)MathF.Round(way.Length);
        var last = Vector3.Zero;
        for (var done = 0; done < length; done += StepLength)
        {
            last = from + way * done / length;
            Lay(pathBlock, last);
        }

        return last;
    }

    private void LayEnd(Vector3 last, Vector3 direction)
    {
        var end = Lay(pathEnd, last + direction * EndDistance).GetComponentInChildren<SecretPathEnd>(includeInactive: true)!;
        end.Transform.LocalRotation = Quaternion.LookRotation(direction, Vector3.Up) * Quaternion.AngleAxis(-90, Vector3.Up);
        end.OnEnter += Unlock;
    }

    private SceneObject Lay(string template, Vector3 place)
    {
        var piece = TemplateRegistry.Create(template, container);
        piece.Transform.LocalPosition = place;
        piece.GetComponent<SecretPathBlock>()!.Enabled = false;

        // In the level editor this component is disabled, so the pieces that it makes there have to be frozen, too.
        if (!Enabled) EditorBehaviour.Freeze(piece);
        return piece;
    }
}
