namespace Rollendra.Engine.Editing;

/// <summary>Marks an object that only shows a range, a path or the like. It doesn't count for the size of its parent.</summary>
public interface IDrawingAid;
