/*
 * Ties named attributes to the fields of the Cone through getters and setters, so the values live
 * in the cone. The cone copies them to its blackboard when the level has loaded, so later edits
 * don't reach a running AI.
 */
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Lets level authors edit a cone's path, radii and speeds.</summary>
public sealed class ConeFragment : ListedFragment
{
    /// <summary>
    /// Assigned in Awake, which must run before OnBuild draws the curve in the builder.
    /// </summary>
    private BlockAttribute<BezierCurve> path = null!;

    public override string Name => "cone";

    public override void OnBuild(bool isBuilder)
    {
        base.OnBuild(isBuilder);
        if (isBuilder) path.AddBuilderRenderCurve(SceneObject, Color.Rgb(0xFF0000));
    }

    protected override void Awake()
    {
        var cone = GetComponent<Cone>()!;
        path = new(() => cone.path, value => cone.path = value, "Path");
        AddAttribute(path);
        AddAttribute("IdleRadius", () => cone.idleRadius, value => cone.idleRadius = value);
        AddAttribute("AgroRadius", () => cone.agroRadius, value => cone.agroRadius = value);
        AddAttribute("HideRadius", () => cone.hideRadius, value => cone.hideRadius = value);
        AddAttribute("IdleSpeed", () => cone.idleSpeed, value => cone.idleSpeed = value);
        AddAttribute("AgroSpeed", () => cone.agroSpeed, value => cone.agroSpeed = value);
    }
}
