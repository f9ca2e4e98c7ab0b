namespace Rollendra.Game.Ui;

/// <summary>A screen or widget that builds its own tree; <see cref="Widgets.View{T}()"/> makes one.</summary>
public interface IView
{
    /// <summary>Called once, before any of its components wakes and before it has a parent.</summary>
    void Build();
}
