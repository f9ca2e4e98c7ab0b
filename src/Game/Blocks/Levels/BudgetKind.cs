namespace Rollendra.Game.Blocks;

/// <summary>The resources that <see cref="LevelBudget"/> limits.</summary>
public enum BudgetKind
{
    /// <summary>Blocks, the fragments added to them, the nodes of groups, tiles, emitted things and clones.</summary>
    Objects,

    /// <summary>Objects that make their own mesh: plain blocks, curves, slides and rails.</summary>
    Pieces,
    Triangles,
    Pixels,

    /// <summary>The samples of decoded sounds, counted for each channel.</summary>
    Samples,

    /// <summary>
    /// Points that are moved in every step or frame: those of cloths, ropes and waves. Enemies, catapults and whatever falls or rolls count
    /// as a hundred points or more each.
    /// </summary>
    SimulatedPoints,
    Particles,
    Lights,

    /// <summary>Hints that are shown at the same time.</summary>
    Messages,

    /// <summary>Blocks that fall and can be pushed. They are limited because each of them may collide with every other.</summary>
    LooseBodies,

    /// <summary>The nodes and links of scripts. Every block that runs a script has its own copy of them.</summary>
    ScriptNodes,

    /// <summary>The work of cutting blocks: one step compares one face with one plane.</summary>
    CutSteps,
}
